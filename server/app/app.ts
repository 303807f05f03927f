/** What the apps of the plug-in have in common. */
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

/** The name of the bot that speaks for all apps, and of its channel. */
export const LOGBOOK = 'logbook';

export function logbookOf({ store }: Call) {
  const bot = findUserByName(store, LOGBOOK);
  const channel = [...store.channels.values()].find(({ name }) => name === LOGBOOK);
  if (!bot || !channel) throw notFound('logbook');
  return { bot, channel, address: `/${store.teams.get(channel.team_id)?.name}/channels/${LOGBOOK}` };
}

/** A menu entry or command that needs no form: it calls the app's path of the same name. */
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

/** `errors` has a text for each field, by its name. */
export const refuse = ({ text, errors }: { text?: string; errors?: Record<string, string> } = {}): AppCallResponse => ({
  type: ERROR,
  text,
  data: errors && { errors },
});
