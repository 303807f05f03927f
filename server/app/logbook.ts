/** An app that writes into its channel: the evening round's findings, copies of messages, and notes from a command. */
import { canRead, findChannel } from '@server/channel/channel_access';
import { forbidden, invalid, notFound } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { addPost, announceEdited } from '@server/post/posts';
import { AppBindingLocations, AppFieldTypes } from '@/constants/apps';
import type { AppBinding, AppForm } from '@/types/app';
import { type App, entry, LOGBOOK, logbookOf, navigate, ok, refuse } from './app';

/**
 * The name `text` is what the path `/note` reads from the submitted values, so the two have to
 * change together.
 */
const NOTE: AppForm = {
  title: 'Note for the logbook',
  submit: { path: '/note' },
  fields: [
    { name: 'text', label: 'text', modal_label: 'Note', type: AppFieldTypes.TEXT, position: -1, is_required: true },
  ],
};

/**
 * `entry` turns a location into a path, so `/well`, `/light`, `/line` and `/open` have to match
 * the locations in `roundCard`, and `/enter` the one in the post menu.
 */
export const logbook: App = {
  id: LOGBOOK,
  postMenu: [entry('enter', 'Enter in the logbook', { icon: 'book-outline' })],
  channelInfo: [entry('open', 'Open the logbook', { icon: 'book-outline' })],
  commands: [{ location: 'note', label: 'note', hint: '[text]', description: 'Write in the logbook', form: NOTE }],
  paths: {
    '/well': (call) => noteRound(call, 'all is well'),
    '/light': (call) => noteRound(call, 'a light is out'),
    '/line': (call) => noteRound(call, 'a line is loose'),
    '/open': (call) => navigate(logbookOf(call).address),
    '/enter': (call) => write(call, postOf(call).message),
    '/note': (call) => write(call, call.body.fields('values').text('text')),
  },
};

/** For the `app_bindings` of a post. */
export const roundCard = (description = 'Is everything in order on the piers?'): AppBinding => ({
  app_id: LOGBOOK,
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

function noteRound(call: Call, finding: string) {
  const post = postOf(call);
  // The call may name any post that its user can read. Only a post by the bot that already carries
  // bindings is taken for a round card; others stay unchanged.
  if (post.user_id !== logbookOf(call).bot.id || !post.props?.app_bindings) throw invalid('post_id');
  post.props = { ...post.props, app_bindings: [roundCard(`Last round by @${call.user.username}: **${finding}**.`)] };
  announceEdited(call.chat, post);
  return write(call, `Evening round: ${finding}.`);
}

function write(call: Call, text: string) {
  // Happens when a message without text is to be entered, or a note comes in empty.
  if (!text) return refuse({ text: 'This message has no text.' });
  const { bot, channel } = logbookOf(call);
  addPost(call.chat, { channel_id: channel.id, user_id: bot.id, message: `From ${call.user.username}: ${text}` });
  return ok(`Entered in ~${LOGBOOK}.`);
}

/**
 * A deleted post counts as not found. Reading rights are checked for the post's own channel,
 * because the `channel_id` that `runCall` has checked comes from the client and may name a
 * different one.
 */
function postOf({ chat, store, user, body }: Call) {
  const post = store.posts.get(body.fields('context').text('post_id'));
  if (!post || post.delete_at) throw notFound('post');
  if (!canRead(chat, user.id, findChannel(chat, post.channel_id))) throw forbidden();
  return post;
}
