/** The apps plug-in with one app: the logbook takes note of the evening round, and of any message. */
import { canRead, findChannel } from '@server/channel/channel_access';
import { forbidden, invalid, notFound } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { routes } from '@server/http/router';
import { addPost, announceEdited } from '@server/post/posts';
import { findUserByName } from '@server/user/people';
import { AppBindingLocations, AppCallResponseTypes } from '@/constants/apps';
import type { AppBinding, AppCallResponse } from '@/types/app';
import type { ApiPost } from '@/types/post';

const ROUTE = '/plugins/com.vorlinde.apps/api/v1';
/** Of the app, its bot and its channel. */
const NAME = 'logbook';

const { ERROR, NAVIGATE, OK } = AppCallResponseTypes;

/**
 * The location doubles as the path: `entry('well', …)` submits `/well`, so each location used here
 * needs a key in PATHS.
 */
const entry = (location: string, label: string): AppBinding => ({ location, label, submit: { path: `/${location}` } });

const MENU: AppBinding = {
  location: AppBindingLocations.POST_MENU_ITEM,
  bindings: [{ ...entry('enter', 'Enter in the logbook'), app_id: NAME }],
};

/** For the `app_bindings` of a post. */
export const roundCard = (description = 'Is everything in order on the piers?'): AppBinding => ({
  app_id: NAME,
  location: AppBindingLocations.POST_MENU_ITEM,
  label: 'Evening round',
  description,
  bindings: [
    entry('well', 'All is well :+1:'),
    entry('open', 'Open the logbook'),
    {
      location: 'report',
      label: 'Report…',
      bindings: [entry('light', 'A light is out'), entry('line', 'A line is loose')],
    },
  ],
});

/**
 * `runCall` runs these only after it has made sure that the post exists and that the user can read
 * it.
 */
const PATHS = new Map<string, (call: Call, post: ApiPost) => AppCallResponse>([
  ['/well', (call, post) => noteRound(call, post, 'all is well')],
  ['/light', (call, post) => noteRound(call, post, 'a light is out')],
  ['/line', (call, post) => noteRound(call, post, 'a line is loose')],
  ['/open', (call) => ({ type: NAVIGATE, navigate_to_url: `/${logbookOf(call).team}/channels/${NAME}` })],
  [
    '/enter',
    (call, { message }) => (message ? write(call, message) : { type: ERROR, text: 'This message has no text.' }),
  ],
]);

export const appRoutes = routes({
  [`GET ${ROUTE}/bindings`]: () => [MENU],
  [`POST ${ROUTE}/call`]: (call: Call) => runCall(call),
});

function runCall(call: Call): AppCallResponse {
  const { chat, store, user, body } = call;
  const context = body.fields('context');
  const run = PATHS.get(body.text('path'));
  if (context.text('app_id') !== NAME) throw notFound('app');
  if (!run) throw invalid('path');
  const post = store.posts.get(context.text('post_id'));
  // A post may still be in the store with `delete_at` set; it counts as missing.
  if (!post || post.delete_at) throw notFound('post');
  // Without this, `/enter` would copy a message that the user can't read into the logbook's
  // channel.
  if (!canRead(chat, user.id, findChannel(chat, post.channel_id))) throw forbidden();
  return { ...run(call, post), app_metadata: { bot_user_id: logbookOf(call).bot.id } };
}

function noteRound(call: Call, post: ApiPost, finding: string) {
  // Only the bot's own posts with a card may be rewritten here; otherwise a call that names
  // someone's ordinary post would put a card into it.
  if (post.user_id !== logbookOf(call).bot.id || !post.props?.app_bindings) throw invalid('post_id');
  post.props = { ...post.props, app_bindings: [roundCard(`Last round by @${call.user.username}: **${finding}**.`)] };
  announceEdited(call.chat, post);
  return write(call, `Evening round: ${finding}.`);
}

/**
 * Posts as the bot into the logbook's channel, wherever the call came from, so the user's name has
 * to go into the text.
 */
function write(call: Call, text: string): AppCallResponse {
  const { bot, channel } = logbookOf(call);
  addPost(call.chat, { channel_id: channel.id, user_id: bot.id, message: `From ${call.user.username}: ${text}` });
  return { type: OK, text: `Entered in ~${NAME}.` };
}

/**
 * Looked up by name on each call, so no reference is kept that could go stale. If the bot or the
 * channel is missing, the call is refused with 404.
 */
function logbookOf({ store }: Call) {
  const bot = findUserByName(store, NAME);
  const channel = [...store.channels.values()].find(({ name }) => name === NAME);
  if (!bot || !channel) throw notFound('logbook');
  return { bot, channel, team: store.teams.get(channel.team_id)?.name };
}
