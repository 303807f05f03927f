/** What the apps of the plug-in are made of. */
import { notFound } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { recordsOf } from '@server/http/fields';
import { findUserByName } from '@server/user/people';
import { AppCallResponseTypes } from '@/constants/apps';
import type { AppBinding, AppCallResponse, AppForm, AppSelectOption } from '@/types/app';

export interface App {
  id: string;
  commands?: AppBinding[];
  postMenu?: AppBinding[];
  channelInfo?: AppBinding[];
  paths: Record<string, (call: Call) => AppCallResponse>;
}

/** Of the bot that speaks for all apps, and of its channel. */
export const LOGBOOK = 'logbook';

export function logbookOf({ store }: Call) {
  const bot = findUserByName(store, LOGBOOK);
  const channel = [...store.channels.values()].find(({ name }) => name === LOGBOOK);
  if (!bot || !channel) throw notFound('logbook');
  return { bot, channel, address: `/${store.teams.get(channel.team_id)?.name}/channels/${LOGBOOK}` };
}

/** Calls the path of its own name at once. */
export const entry = (location: string, label: string, more?: AppBinding): AppBinding => ({
  location,
  label,
  submit: { path: `/${location}` },
  ...more,
});

export const optionsOf = (...labels: string[]): AppSelectOption[] =>
  labels.map((label) => ({ label, value: label.toLowerCase() }));

/** The labels of what was chosen in a field, whether it takes one choice or several. */
export const chosenIn = ({ body }: Call, name: string) =>
  recordsOf([body.fields('values').all[name]].flat()).map(({ label }) => String(label));

const { ERROR, FORM, NAVIGATE, OK } = AppCallResponseTypes;

export const ok = (text?: string): AppCallResponse => ({ type: OK, text });
export const found = (items: AppSelectOption[]): AppCallResponse => ({ type: OK, data: { items } });
export const show = (form: AppForm): AppCallResponse => ({ type: FORM, form });
export const navigate = (url: string): AppCallResponse => ({ type: NAVIGATE, navigate_to_url: url });

/** `errors`: by the field's name. */
export const refuse = ({ text, errors }: { text?: string; errors?: Record<string, string> } = {}): AppCallResponse => ({
  type: ERROR,
  text,
  data: errors && { errors },
});
