/*
 * Lists, completes and runs slash commands, all from the one table COMMANDS. `execute` checks the
 * right to use commands, splits the text into word and rest, works out the team and hands
 * everything to the command's `run` as an Order. Further rights, such as that to post in the
 * channel, are checked by the functions that the commands call. `suggest` walks the same table
 * along the nested `steps`, without running anything.
 */
import { canRead, findChannel } from '@server/channel/channel_access';
import { demandRemoving, joinChannel, leaveChannel } from '@server/channel/channel_members';
import { announceChannel } from '@server/channel/channels';
import { directChannel } from '@server/channel/conversations';
import type { Chat } from '@server/chat';
import { notFound, Refusal } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { routes } from '@server/http/router';
import { addPost, sendEphemeral } from '@server/post/posts';
import { demand } from '@server/role/roles';
import { findUserByName } from '@server/user/people';
import { setStatus } from '@server/user/statuses';
import { General } from '@/constants/general';
import { Permissions } from '@/constants/permissions';
import { PostTypes } from '@/constants/post';
import type { ApiChannel } from '@/types/channel';
import type { ApiCommand, ApiCommandSuggestion, CommandResponse } from '@/types/integration';
import type { ApiUser } from '@/types/user';
import { openDialog, openLateDialog } from './dialogs';

interface Order {
  chat: Chat;
  user: ApiUser;
  channel: ApiChannel;
  root_id: string;
  teamId: string;
  /** What follows the command's word. */
  rest: string;
}

/** A word of a command. */
interface Step {
  hint?: string;
  about: string;
  /** The words that may follow. */
  steps?: Record<string, Step>;
}

interface Command extends Step {
  run(order: Order): CommandResponse;
}

const WATERS = { high: { about: 'High water only' }, low: { about: 'Low water only' } };
const DAYS = {
  today: { hint: '[high|low]', about: 'The tides of today', steps: WATERS },
  tomorrow: { hint: '[high|low]', about: 'The tides of tomorrow', steps: WATERS },
};

/**
 * A new entry here is at once listed, suggested and runnable. `run: join` and the like work
 * because function declarations exist before this line runs; as `const` functions further down
 * they would fail when the module loads. Shrug's six backslashes leave three in the message, which
 * Markdown shows as one backslash and a plain underscore.
 */
const COMMANDS: Record<string, Command> = {
  away: { about: 'Set your status to away', run: (order) => changeStatus(order, General.AWAY) },
  dnd: { about: 'Do not disturb', run: (order) => changeStatus(order, General.DND) },
  offline: { about: 'Set your status to offline', run: (order) => changeStatus(order, General.OFFLINE) },
  online: { about: 'Set your status to online', run: (order) => changeStatus(order, General.ONLINE) },
  code: { hint: '[text]', about: 'Show text as code', run: (order) => say(order, order.rest.replace(/^/gm, '    ')) },
  echo: { hint: '[message]', about: 'Say it yourself', run: (order) => say(order, order.rest) },
  me: { hint: '[message]', about: 'Do an action', run: (order) => say(order, `*${order.rest}*`, PostTypes.ME) },
  shrug: { hint: '[message]', about: 'Add ¯\\_(ツ)_/¯', run: (order) => say(order, `${order.rest} ¯\\\\\\_(ツ)\\_/¯`) },
  header: { hint: '[text]', about: 'Edit the channel header', run: changeHeader },
  join: { hint: '~[channel]', about: 'Join the open channel', run: join },
  leave: { about: 'Leave the current channel', run: leave },
  msg: { hint: '@[username] [message]', about: 'Send a direct message', run: message },
  report: { about: 'Write the daily report', run: ({ chat, user }) => openDialog(chat, user) },
  gauge: { about: 'Note the water level', run: ({ chat, user }) => openLateDialog(chat, user) },
  tide: { hint: '[today|tomorrow]', about: 'Look up the tides', steps: DAYS, run: tellTides },
  // These only work on computers, and phones leave them out of their list.
  settings: { about: 'Open the settings', run: notHere },
  shortcuts: { about: 'Show keyboard shortcuts', run: notHere },
};

export const commandRoutes = routes({
  'GET /commands': ({ query }) => listCommands(query.get('team_id') ?? ''),
  'GET /teams/:team/commands/autocomplete_suggestions': (call) => suggest(call.query.get('user_input') ?? ''),
  'POST /commands/execute': (call) => execute(call),
});

/**
 * The word itself serves as id, since it is unique in the table. `team_id` is only copied into
 * each entry; it doesn't narrow the list.
 */
const listCommands = (team_id: string): ApiCommand[] =>
  Object.entries(COMMANDS).map(([trigger, { hint = '', about }]) => ({
    id: trigger,
    trigger,
    display_name: trigger,
    auto_complete: true,
    auto_complete_hint: hint,
    auto_complete_desc: about,
    team_id,
  }));

/**
 * Completes the last word by the words before it. `/tide to` splits into `tide`, already reached,
 * and `to`, still begun, and gives `tide today` and `tide tomorrow`. A space at the end leaves
 * nothing begun, so every next word fits.
 */
function suggest(typed: string): ApiCommandSuggestion[] {
  const words = typed.replace(/^\//, '').split(' ');
  const begun = words.pop() ?? '';
  const reached = words.reduce<Step | undefined>((step, word) => entryOf(step?.steps, word), {
    about: '',
    steps: COMMANDS,
  });
  if (!reached) return [];
  // The end of a branch offers its hint just until typing goes on: `/echo` and a space gives
  // `[message]`, `/echo h` gives nothing.
  if (!reached.steps) return reached.hint && !begun ? [suggestion(words, '', reached)] : [];
  return Object.entries(reached.steps)
    .filter(([word]) => word.startsWith(begun))
    .map(([word, step]) => suggestion([...words, word], word, step));
}

const suggestion = (words: string[], Suggestion: string, { hint = '', about }: Step): ApiCommandSuggestion => ({
  Complete: words.join(' '),
  Suggestion,
  Hint: hint,
  Description: about,
  IconData: '',
});

function execute({ chat, store, user, body }: Call) {
  const channel = findChannel(chat, body.text('channel_id'));
  demand(chat, user.id, { permission: Permissions.USE_SLASH_COMMANDS, channel });
  // Only one white space after the word is taken off, because `/code` needs the indentation and
  // line breaks of what follows. Text without the slash doesn't match, which leaves the word empty
  // and ends in the refusal below.
  const [, word = '', rest = ''] = /^\/(\S*)\s?([\s\S]*)$/.exec(body.text('command')) ?? [];
  const command = entryOf(COMMANDS, word);
  if (!command) {
    const text = `Command with a trigger of '/${word}' not found.`;
    throw new Refusal(404, 'api.command.execute_command.not_found.app_error', text);
  }
  // When the channel has no team id, the request's counts, or else the first team that the user
  // belongs to. `join` needs it to find the channel, and `goTo` to build the path.
  const teamId =
    channel.team_id || body.text('team_id') || (store.teamMembers.ofRight(user.id).keys().next().value ?? '');
  return command.run({ chat, user, channel, root_id: body.text('root_id'), teamId, rest });
}

function changeStatus(order: Order, status: string) {
  setStatus(order.chat, order.user.id, { status, manual: true });
  return whisper(order, `Your status is now ${status}.`);
}

function say({ chat, user, channel, root_id }: Order, text: string, type = '') {
  // USE_SLASH_COMMANDS, checked by `execute`, doesn't cover posting, so the right to post is
  // checked here for the commands that go through `say`.
  demand(chat, user.id, { permission: Permissions.CREATE_POST, channel });
  addPost(chat, { channel_id: channel.id, user_id: user.id, root_id, message: text, type });
  return {};
}

/**
 * Goes to the user by `sendEphemeral`, without demanding the right to post.
 */
function whisper({ chat, user, channel, root_id }: Order, text: string): CommandResponse {
  sendEphemeral(chat, user.id, { channel_id: channel.id, user_id: user.id, root_id, message: text });
  return {};
}

function tellTides(order: Order) {
  // `/tide tomorrow low` gives `Low water: 00:20 and 12:44` alone. With no day, today is taken,
  // and a second word other than `high` or `low` leaves both lines.
  const [day, water] = order.rest.trim().split(/\s+/);
  const times = entryOf(TIDES, day || 'today');
  if (!times) return whisper(order, 'The table knows `today` and `tomorrow`.');
  const lines = [water !== 'low' && `High water: ${times.high}`, water !== 'high' && `Low water: ${times.low}`];
  return whisper(order, lines.filter(Boolean).join('\n'));
}

const TIDES = {
  today: { high: '05:42 and 18:07', low: '11:55' },
  tomorrow: { high: '06:31 and 18:56', low: '00:20 and 12:44' },
};

function notHere(order: Order) {
  return whisper(order, 'This works on a computer only.');
}

function changeHeader({ chat, user, channel, rest }: Order) {
  demand(chat, user.id, { permission: Permissions.MANAGE_PUBLIC_CHANNEL_PROPERTIES, channel });
  channel.header = rest;
  announceChannel(chat, channel);
  return {};
}

function join({ chat, user, teamId, rest }: Order) {
  const name = rest.trim().replace(/^~/, '');
  const channel = [...chat.store.channels.values()].find((one) => one.team_id === teamId && one.name === name);
  // A channel that the user can't read is answered like one that doesn't exist, so the command
  // doesn't give it away.
  if (!channel || !canRead(chat, user.id, channel)) throw notFound('channel');
  joinChannel(chat, channel, { user, actor: user });
  return goTo(chat, teamId, `channels/${channel.name}`);
}

function leave({ chat, user, channel, teamId }: Order) {
  demandRemoving(chat, channel, { user, actor: user });
  leaveChannel(chat, channel, { user, actor: user });
  return goTo(chat, teamId, 'channels/town-square');
}

function message({ chat, user, teamId, rest }: Order) {
  const [, name = '', text = ''] = /^@?(\S+)\s*([\s\S]*)$/.exec(rest.trim()) ?? [];
  const other = findUserByName(chat.store, name);
  if (!other) throw notFound('user');
  const channel = directChannel(chat, [user, other]);
  // Without text the command only opens the conversation.
  if (text) addPost(chat, { channel_id: channel.id, user_id: user.id, message: text });
  return goTo(chat, teamId, `messages/@${other.username}`);
}

const goTo = ({ store }: Chat, teamId: string, place: string): CommandResponse => ({
  goto_location: `/${store.teams.get(teamId)?.name ?? ''}/${place}`,
});

/** `Object.hasOwn` keeps words such as "constructor" from finding what every object inherits. */
const entryOf = <T>(table: Record<string, T> | undefined, word: string) =>
  table && Object.hasOwn(table, word) ? table[word] : undefined;
