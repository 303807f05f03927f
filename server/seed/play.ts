/*
 * Turns scripts and formulas into happenings: a time, and a function that posts or marks as read.
 * Building the lists posts nothing. The caller has to run them in order of time, because a reply
 * needs the root stored by an earlier happening, and reading covers only posts that exist by then.
 * `happen` never looks at its own `time`; `readByAll` stamps with the store's clock.
 */
import { viewChannel } from '@server/channel/read_state';
import type { Chat } from '@server/chat';
import { addFile } from '@server/file/files';
import { addPost } from '@server/post/posts';
import { react } from '@server/reaction/reactions';
import type { ApiChannel } from '@/types/channel';
import type { ApiPost, ApiPostMetadata } from '@/types/post';
import { seedFile } from './files';
import { person } from './people';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

export interface Happening {
  time: number;
  happen(): void;
}

/** The talk of one channel, a day for each paragraph. With `unread`, nobody has read the last one. */
export function playTalk(
  chat: Chat,
  channel: ApiChannel,
  { text, end, unread }: { text: string; end: number; unread: boolean },
): Happening[] {
  const days = text.trim().split('\n\n');
  return days.flatMap((day, at) => {
    const lines = day.split('\n');
    // `end` is when the last day starts. Three paragraphs start at `end` less 50 hours, `end` less
    // 25 hours, and `end`.
    const start = end - (days.length - 1 - at) * 25 * HOUR;
    // Shared by the lines of one day, so a thread cannot run on into the next paragraph.
    let root: ApiPost | undefined;
    const said = lines.map((line, place) => ({
      time: start + place * 3 * MINUTE,
      happen() {
        const post = say(chat, channel, { line, root });
        if (!post.root_id) root = post;
      },
    }));
    const read = { time: start + lines.length * 3 * MINUTE, happen: () => readByAll(chat, channel) };
    return unread && at === days.length - 1 ? said : [...said, read];
  });
}

/** The weather of the last days, every half hour. */
export function playWeather(chat: Chat, channel: ApiChannel, now: number): Happening[] {
  const bot = person(chat.store, 'logbook');
  // Rounds up to a full half hour. If `now` is 10:10, the first report is at 10:30 four days
  // earlier and the last, number 191, at 9:30 today.
  const first = Math.ceil((now - 4 * 24 * HOUR) / (HOUR / 2)) * (HOUR / 2);
  const reports = Array.from({ length: Math.floor((now - first) / (HOUR / 2)) }, (_, at) => ({
    time: first + at * (HOUR / 2),
    happen() {
      // Wind and pressure share one wave in opposite directions: wind 4 goes with 1013 hPa, and
      // wind 7 with 1005.
      const wind = Math.round(4 + 3 * Math.sin(at / 9));
      const pressure = Math.round(1013 - 8 * Math.sin(at / 9));
      const message = `Wind ${['SW', 'W', 'NW'][wind % 3]} ${wind}, ${pressure} hPa, ${12 + (at % 7)} °C`;
      addPost(chat, { channel_id: channel.id, user_id: bot.id, message, props: { from_webhook: 'true' } });
    },
  }));
  return [...reports, { time: now - MINUTE, happen: () => readByAll(chat, channel) }];
}

/** The keeper asks after each of 130 lamps and gets an answer; the last one is talked about for long. */
export function playLamps(chat: Chat, channel: ApiChannel, now: number): Happening[] {
  const LAMPS = 130;
  const LONG_TALK = 300;
  return Array.from({ length: LAMPS }, (_, at) => ({
    time: now - (LAMPS - at) * 5 * HOUR,
    happen() {
      const root = say(chat, channel, { line: `kim: Is lamp ${at + 1} burning?` });
      const replies = at === LAMPS - 1 ? LONG_TALK : 1;
      for (let turn = 1; turn <= replies; turn++) {
        // The two leading spaces are what makes `say` post this as a reply.
        say(chat, channel, { line: `  ${turn % 2 ? 'lea' : 'max'}: Round ${turn}: it burns.`, root });
      }
      // Runs after lamp 128, so lamps 129 and 130, with the 300 replies, come after this reading.
      if (at === LAMPS - 3) readByAll(chat, channel);
    },
  }));
}

/**
 * Posts a line such as `  bob: Done {pin} {react +1 ann cleo}`: the indent makes it a reply to
 * `root`, and the marks in braces are cut from the message. A line without `name:` makes `person`
 * throw.
 */
function say(chat: Chat, channel: ApiChannel, { line, root }: { line: string; root?: ApiPost }) {
  const [, indent = '', name = '', text = ''] = /^( *)(\w+): (.*)$/.exec(line) ?? [];
  const author = person(chat.store, name);
  const marks = Array.from(text.matchAll(/\{([^\s}]+) ?([^}]*)\}/g), ([, mark = '', rest = '']) => ({ mark, rest }));
  const ofKind = (kind: string) => marks.filter(({ mark }) => mark === kind).map(({ rest }) => rest);
  const file_ids = ofKind('file').map((file) => {
    const about = { userId: author.id, channelId: channel.id, name: file };
    return addFile(chat.store, { ...about, ...seedFile(file) }).info.id;
  });
  // An `ack` mark counts only beside `urgent`.
  const metadata: ApiPostMetadata = ofKind('urgent').length
    ? { priority: { priority: 'urgent', requested_ack: ofKind('ack').length > 0 } }
    : {};
  const post = addPost(chat, {
    channel_id: channel.id,
    user_id: author.id,
    root_id: indent ? root?.id : '',
    message: text.replaceAll(/ ?\{[^}]*\}/g, '').replaceAll('\\n', '\n'),
    file_ids,
    metadata,
  });
  post.is_pinned = ofKind('pin').length > 0;
  for (const reaction of ofKind('react')) {
    const [emoji = '', ...names] = reaction.split(' ');
    for (const one of names) react(chat, post, { userId: person(chat.store, one).id, emoji });
  }
  return post;
}

/**
 * Threads keep their own reading times, so viewing the channel is followed by a pass over the
 * thread members of each post.
 */
export function readByAll({ store }: Chat, { id }: ApiChannel) {
  for (const userId of store.channelMembers.ofLeft(id).keys()) viewChannel(store, id, userId);
  for (const post of store.posts.inChannel(id)) {
    for (const member of store.threadMembers.ofLeft(post.id).values()) member.last_viewed_at = store.now();
  }
}
