/*
 * Plays the part of an outside integration: it sends dialogs, takes what was filled in and answers
 * presses on the buttons of posts. A dialog leaves by websocket and comes back to `submit`, which
 * picks `takeLevel` or `takeReport` by its `callback_id`; these check the values and post a
 * message or return errors. `act` finds the pressed button in the post's attachments and opens the
 * report, records a decision or tells the user what was chosen.
 */
import { findChannel, readablePost } from '@server/channel/channel_access';
import type { Chat } from '@server/chat';
import { invalid, notFound } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { type Fields, recordsOf } from '@server/http/fields';
import { routes } from '@server/http/router';
import { addPost, announceEdited, sendEphemeral } from '@server/post/posts';
import { demand } from '@server/role/roles';
import { Permissions } from '@/constants/permissions';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { ApiDialog, ApiDialogSubmissionResponse, ApiPostActionResponse } from '@/types/integration';
import type { ApiUser } from '@/types/user';

/** An integration to try: it asks for a report or a water level and posts it, and lets people decide on requests. */
const URL = 'https://integrations.example.com/report';

/**
 * `takeReport` reads the fields by these names and repeats the minimum of 5 for the summary, so
 * change both together.
 */
const REPORT: ApiDialog = {
  callback_id: 'report',
  title: 'Daily report',
  introduction_text: 'What happened on **your pier** today?',
  elements: [
    { name: 'summary', display_name: 'Summary', type: 'textarea', min_length: 5, max_length: 500 },
    { name: 'boats', display_name: 'Boats', type: 'text', subtype: 'number', placeholder: '0', optional: true },
    {
      name: 'weather',
      display_name: 'Weather',
      type: 'radio',
      default: 'calm',
      options: [
        { text: 'Calm', value: 'calm' },
        { text: 'Windy', value: 'windy' },
        { text: 'Storm', value: 'storm' },
      ],
    },
    { name: 'helper', display_name: 'Helped by', type: 'select', data_source: 'users', optional: true },
    { name: 'urgent', display_name: 'Tell everybody', type: 'bool', optional: true },
  ],
  submit_label: 'Post',
  notify_on_cancel: true,
  state: '',
};

const GAUGE: ApiDialog = {
  callback_id: 'gauge',
  title: 'Water level',
  elements: [
    { name: 'level', display_name: 'Level', type: 'text', subtype: 'number', help_text: 'In metres, such as `-2.5`' },
  ],
};
const MOST_METRES = 10;
const LATE_MS = 300;

/** Ids of the buttons that decide on a request and then disappear. Others only report that they were pressed. */
const DECISIONS = ['approved', 'refused'];

export const dialogRoutes = routes({
  'POST /posts/:post/actions/:action': (call) => act(call),
  'POST /actions/dialogs/submit': (call) => submit(call),
});

/** Sends a dialog. The answer has the same `trigger_id`, by which the device knows that the dialog is its own. */
export function openDialog(chat: Chat, user: ApiUser): ApiPostActionResponse {
  const trigger_id = chat.store.newId();
  sendDialog(chat, user, { trigger_id, dialog: REPORT });
  return { trigger_id };
}

/** Acts like a slow integration, whose dialog arrives only after the answer. */
export function openLateDialog(chat: Chat, user: ApiUser): ApiPostActionResponse {
  const trigger_id = chat.store.newId();
  // `unref` lets the process end without waiting for this timer.
  setTimeout(() => sendDialog(chat, user, { trigger_id, dialog: GAUGE }), LATE_MS).unref();
  return { trigger_id };
}

function sendDialog({ hub }: Chat, user: ApiUser, { trigger_id, dialog }: { trigger_id: string; dialog: ApiDialog }) {
  const request = JSON.stringify({ trigger_id, url: URL, dialog });
  hub.send(WebsocketEvents.OPEN_DIALOG, { dialog: request }, { user_id: user.id });
}

function submit(call: Call): ApiDialogSubmissionResponse {
  const { chat, user, body } = call;
  // `sendDialog` puts this address into the dialogs, so a submission must bring it back.
  if (body.text('url') !== URL) throw invalid('url');
  const channel = findChannel(chat, body.text('channel_id'));
  demand(chat, user.id, { permission: Permissions.CREATE_POST, channel });
  const about = { channel_id: channel.id, root_id: body.text('root_id'), user_id: user.id };
  if (body.flag('cancelled')) {
    sendEphemeral(chat, user.id, { ...about, message: 'No report today, then.' });
    return {};
  }
  // Fixes channel, thread and author, so that the functions that read the values decide on the
  // text alone.
  const post = (message: string) => addPost(chat, { ...about, message });
  // Any `callback_id` other than the gauge's is read as a report.
  const take = body.text('callback_id') === GAUGE.callback_id ? takeLevel : takeReport;
  return take(body.fields('submission'), post);
}

type Publish = (message: string) => unknown;

function takeLevel(submission: Fields, post: Publish): ApiDialogSubmissionResponse {
  // NaN stands for a missing level, because 0 is a real one. A level sent as the text `-2.5`
  // counts as missing too: `number` takes numbers only.
  const level = submission.number('level', Number.NaN);
  if (Number.isNaN(level)) return { errors: { level: 'This is no number.' } };
  // The bounds themselves pass: 10 and -10 are posted, 10.5 isn't. `error` concerns the whole
  // form, `errors` single fields.
  if (Math.abs(level) > MOST_METRES) return { error: `The gauge ends at ${MOST_METRES} metres.` };
  post(`**Water level:** ${level} m`);
  return {};
}

function takeReport(submission: Fields, post: Publish): ApiDialogSubmissionResponse {
  const summary = submission.text('summary').trim();
  const boats = submission.number('boats');
  // Counted after trimming, so `ok` followed by five spaces is still too short.
  if (summary.length < 5) return { errors: { summary: 'Please write a little more.' } };
  if (!Number.isInteger(boats) || boats < 0) return { errors: { boats: 'This is no number of boats.' } };
  const weather = submission.text('weather', 'calm');
  const call_out = submission.flag('urgent') ? '@channel ' : '';
  post(`${call_out}**Report:** ${summary} (${boats || 'no'} boats, ${weather})`);
  return {};
}

function act(call: Call<'action' | 'post'>): ApiPostActionResponse {
  const { chat, store, user, body } = call;
  const { post } = readablePost(call);
  const id = call.part('action');
  const attachments = recordsOf(post.props?.attachments);
  const actionOn = ({ actions }: Record<string, unknown>) => recordsOf(actions).find((action) => action.id === id);
  const card = attachments.find(actionOn);
  if (!card) throw notFound('action');
  if (id === 'report') return openDialog(chat, user);
  if (DECISIONS.includes(id)) {
    const text = `${String(card.text ?? '')}\n\n**${id}** by @${user.username}`;
    // `card` is one of these very objects, so `===` finds it even among cards with equal contents.
    // Without `actions` its buttons are gone, and a second press ends in the 404 above unless
    // another card has the same id.
    const decided = attachments.map((one) => (one === card ? { ...card, text, actions: undefined } : one));
    post.props = { ...post.props, attachments: decided };
    announceEdited(chat, post);
  } else {
    const picked = body.text('selected_option');
    // A choice can be the id of a user or channel, or the value of a plain option, which is shown
    // as it is. If nothing was picked, the button's own name is used.
    const name = store.users.get(picked)?.username ?? store.channels.get(picked)?.display_name ?? picked;
    const message = `You chose ${name || String(actionOn(card)?.name)}.`;
    sendEphemeral(chat, user.id, {
      channel_id: post.channel_id,
      root_id: post.root_id,
      user_id: post.user_id,
      message,
    });
  }
  return { status: 'OK' };
}
