/** A post of every kind, to look at. */

import { roundCard } from '@server/app/logbook';
import type { Chat } from '@server/chat';
import { addFile } from '@server/file/files';
import { addPost, type PostDraft } from '@server/post/posts';
import { react } from '@server/reaction/reactions';
import { pictureAt, shortAddress, siteAddress } from '@server/site/site';
import type { Store } from '@server/store';
import { PostTypes } from '@/constants/post';
import type { ApiChannel } from '@/types/channel';
import type { MessageAttachment } from '@/types/integration';
import type { ApiPost } from '@/types/post';
import { seedFile } from './files';
import { person } from './people';
import { type Happening, readByAll } from './play';
import * as TEXTS from './showroom_texts';

const MINUTE = 60_000;

/**
 * One post as plain data. The picked fields and `message` go to `addPost` as they are; the others
 * are instructions that `show` carries out before or after that call.
 */
interface Exhibit extends Pick<PostDraft, 'metadata' | 'props' | 'type'> {
  /**
   * A user name that `person` can find; an unknown one throws when the exhibit is posted, not when
   * the list is built.
   */
  by: string;
  message: string;
  files?: string[];
  /** Of a video: the title, language and file of each track. */
  captions?: [string, string, string][];
  /** An emoji, then who reacted with it. */
  reactions?: string[];
  /** Who answered, and what. */
  replies?: [string, string][];
  /**
   * User names, which `show` turns into ids.
   */
  acknowledgedBy?: string[];
  /**
   * Only sets the time of the edit; `message` already holds the final words.
   */
  isEdited?: boolean;
  isPinned?: boolean;
}

/** Posts the exhibits, and marks them as read for everybody. */
export function playShowroom(chat: Chat, channel: ApiChannel, end: number): Happening[] {
  const { store } = chat;
  // The order here is the order in the channel. The exhibits are built at once, while posting
  // waits for `happen`, so what they read from the store is as it was at the time of building.
  const exhibits = [...notes(store), ...texts(store), ...links(store), ...attachments(), ...cards(store), ...states()];
  // Two minutes apart: of ten exhibits, the first would come 20 minutes before `end` and the last
  // 2 minutes before it.
  const shown = exhibits.map((exhibit, at) => ({
    time: end - (exhibits.length - at) * 2 * MINUTE,
    happen: () => show(chat, channel, exhibit),
  }));
  // Comes after the last exhibit, so the reading covers the replies as well.
  return [...shown, { time: end, happen: () => readByAll(chat, channel) }];
}

/**
 * The order of steps matters: files are stored first because the post refers to them by id, and
 * acknowledgements, reactions and replies come last because they need the post.
 */
function show(chat: Chat, channel: ApiChannel, exhibit: Exhibit) {
  const { store } = chat;
  // Takes out what is not part of a draft. A new field of `Exhibit` that is an instruction must be
  // named here too, or it slips into `draft` and on to `addPost`.
  const {
    by,
    files = [],
    captions,
    reactions = [],
    replies = [],
    acknowledgedBy,
    isEdited,
    isPinned,
    ...draft
  } = exhibit;
  const idOf = (name: string) => person(store, name).id;
  // Stores the file under the exhibit's author and returns its id. A name listed twice, like
  // `evening.mp4` in "Two videos", is uploaded twice.
  const upload = (name: string) =>
    addFile(store, { userId: idOf(by), channelId: channel.id, name, ...seedFile(name) }).info.id;
  const file_ids = files.map(upload);
  // Caption files are uploaded too, but their ids go into `props` and not into `file_ids`, so they
  // are not listed among the post's files. `['English', 'en', 'evening.en.vtt']` becomes a title,
  // a language and a `file_id`. This replaces the draft's `props`, so an exhibit with captions
  // cannot bring its own.
  if (captions) {
    draft.props = { captions: captions.map(([title, language, name]) => ({ title, language, file_id: upload(name) })) };
  }
  // The ids stand after the spread so that they win over fields of the same name in the draft.
  const post = addPost(chat, { ...draft, channel_id: channel.id, user_id: idOf(by), file_ids });
  post.is_pinned = Boolean(isPinned);
  if (isEdited) post.edit_at = store.now();
  if (acknowledgedBy) acknowledge(store, post, acknowledgedBy.map(idOf));
  // The first word is the emoji and the rest are people: `heart ann bob fay` gives three reactions
  // with `heart`.
  for (const [emoji = '', ...names] of reactions.map((reaction) => reaction.split(' '))) {
    for (const name of names) react(chat, post, { userId: idOf(name), emoji });
  }
  // Answers are bare messages, posted in the order listed; they take no files or marks.
  for (const [name, message] of replies) {
    addPost(chat, { channel_id: channel.id, user_id: idOf(name), root_id: post.id, message });
  }
}

/**
 * Needs the finished post, since each entry carries its id. A second call for the same post would
 * replace the first list.
 */
function acknowledge(store: Store, post: ApiPost, userIds: string[]) {
  const acknowledgements = userIds.map((user_id) => ({ user_id, post_id: post.id, acknowledged_at: store.now() }));
  // The spread keeps the `priority` that asked for the acknowledgement. A new object is assigned,
  // so the exhibit's own `metadata` is left as it was.
  post.metadata = { ...post.metadata, acknowledgements };
}

/** Messages that the server itself writes. */
function notes(store: Store): Exhibit[] {
  // Puts the name in front of the text: `oli` with "joined the channel." gives "oli joined the
  // channel." The same name goes into `props.username`, unless the note's own `props` hold
  // another.
  const note = (by: string, type: string, { message, props = {} }: { message: string; props?: object }) => ({
    by,
    type,
    message: `${by} ${message}`,
    props: { username: by, ...props },
  });
  const { CHANNEL_DELETED, CHANNEL_UNARCHIVED, DISPLAYNAME_CHANGE, HEADER_CHANGE, PURPOSE_CHANGE } = PostTypes;
  // A call that has ended, 12 minutes long. Its times count from when the exhibits are built, not
  // from when the post is made.
  const call = { start_at: store.now(), end_at: store.now() + 12 * MINUTE };
  return [
    note('oli', PostTypes.JOIN_CHANNEL, { message: 'joined the channel.' }),
    note('ann', DISPLAYNAME_CHANGE, {
      message: 'renamed the channel.',
      props: { old_displayname: 'Shed', new_displayname: 'Showroom' },
    }),
    note('ann', HEADER_CHANGE, { message: 'updated the header.', props: { old_header: '', new_header: TEXTS.HEADER } }),
    note('ann', PURPOSE_CHANGE, {
      message: 'updated the purpose.',
      props: { old_purpose: '', new_purpose: TEXTS.PURPOSE },
    }),
    note('ann', CHANNEL_DELETED, { message: 'archived the channel.' }),
    note('ann', CHANNEL_UNARCHIVED, { message: 'unarchived the channel.' }),
    { by: 'max', type: PostTypes.CUSTOM_CALLS, message: 'max started a call', props: call },
  ];
}

/**
 * The two messages of `bob` have to stay next to each other, as the second is about sharing the
 * first one's header. The lost picture brings its width and height in `metadata`, keyed by the
 * same address as in its text.
 */
const texts = (store: Store): Exhibit[] => [
  { by: 'bob', message: TEXTS.EMPHASIS },
  { by: 'bob', message: 'A second message soon after shares the header of the first.' },
  { by: 'cleo', message: TEXTS.MENTIONS },
  { by: 'dan', message: TEXTS.LINKS },
  { by: 'eve', message: TEXTS.HEADINGS },
  { by: 'ivy', message: TEXTS.LISTS },
  { by: 'jon', message: TEXTS.QUOTE },
  { by: 'hal', message: TEXTS.CODE },
  { by: 'hal', message: TEXTS.PLAIN_CODE },
  { by: 'uma', message: TEXTS.FORMULAS },
  { by: 'zoe', message: TEXTS.SMALL_TABLE },
  { by: 'fay', message: TEXTS.BIG_TABLE },
  { by: 'lea', message: 'Emoji in a text: :coffee: :harbour: 🥐 :) but 10:30:15 is a time.' },
  { by: 'oli', message: ':tada: :pelican: ⛵' },
  { by: 'tess', message: 'Καλημέρα! Доброе утро! おはよう！\n\nصباح الخير يا أصدقاء' },
  { by: 'kim', message: TEXTS.LONG },
  { by: 'pia', message: `A picture in the text:\n![The pier](${siteAddress(store, 'pier.png')})` },
  { by: 'pia', message: `With a size: ![Rails](${siteAddress(store, 'rails.png')} =120x80)` },
  {
    by: 'quin',
    message: `One that is gone: ![Lost](${siteAddress(store, 'lost.png')})`,
    metadata: { images: { [siteAddress(store, 'lost.png')]: { width: 120, height: 80 } } },
  },
];

/**
 * The first four carry nothing but an address in their text. The video also brings its title and
 * still picture in `metadata`.
 */
function links(store: Store): Exhibit[] {
  const video = 'https://youtu.be/harbour-001';
  const still = siteAddress(store, 'sunset.png');
  // If this comes back empty, `size && …` below stops at it and `images` gets no map, rather than
  // an entry without a size.
  const size = pictureAt(store, still);
  return [
    { by: 'pia', message: `A link to a picture: ${siteAddress(store, 'boats.png')}` },
    { by: 'sam', message: `A short link to one: ${shortAddress(store, 'tonight')}` },
    { by: 'zoe', message: `A page with a picture: ${siteAddress(store, 'regatta')}` },
    { by: 'mia', message: `And one without: ${siteAddress(store, 'fees')}` },
    {
      by: 'vic',
      message: `A video: ${video}`,
      metadata: {
        embeds: [{ type: 'opengraph', url: video, data: { title: 'Evening in the harbour' } }],
        images: size && { [still]: size },
      },
    },
  ];
}

/**
 * Needs no store, because files are given by name and `show` uploads them. Each name must be one
 * that `seedFile` can supply, and the order in `files` is the order of the ids in the post.
 */
const attachments = (): Exhibit[] => [
  { by: 'nia', message: 'Files', files: ['pier.png', 'regatta.pdf', 'costs.csv'] },
  { by: 'ann', message: 'One picture', files: ['sunset.png'] },
  { by: 'pia', message: 'Five pictures', files: ['boats.png', 'pier.png', 'rails.png', 'sunset.png', 'dawn.png'] },
  {
    by: 'sam',
    message: 'A wide picture, a tall one and a tiny one',
    files: ['panorama.png', 'mast.png', 'anchor.png'],
  },
  { by: 'oli', message: 'A picture that moves', files: ['swell.gif'] },
  { by: 'zoe', message: 'A drawing', files: ['burgee.svg'] },
  { by: 'quin', message: 'A picture without size or preview', files: ['scan.png'] },
  {
    by: 'vic',
    message: 'A video with captions',
    files: ['evening.mp4'],
    captions: [
      ['English', 'en', 'evening.en.vtt'],
      ['Deutsch', 'de', 'evening.de.vtt'],
    ],
  },
  { by: 'max', message: 'Two videos', files: ['evening.mp4', 'evening.mp4'] },
  { by: 'ray', message: 'A sound', files: ['bells.wav'] },
  { by: 'mia', message: 'Documents and an archive', files: ['regatta.pdf', 'minutes.docx', 'tides.zip'] },
];

/**
 * The bot `logbook` posts all of these. For the first three the message is empty and the content
 * sits in `props.attachments`.
 */
function cards(store: Store): Exhibit[] {
  const icon = siteAddress(store, 'anchor.png');
  // `props` is spread last, so a caller can add to the defaults or replace them; the weather card
  // adds its icon this way.
  const from = (override_username: string, attachments: MessageAttachment[], props = {}) => ({
    by: 'logbook',
    message: '',
    props: { from_webhook: 'true', override_username, attachments, ...props },
  });
  // Fills the slots for text, links and pictures together. It has no `actions`; the cards from
  // `TEXTS` show those.
  const news = {
    pretext: 'A card with **everything**, for @cleo',
    color: '#1c58d9',
    author_name: 'Harbour office',
    author_link: siteAddress(store, 'fees'),
    author_icon: icon,
    title: 'The regatta is on: all three classes start off the north quay',
    title_link: siteAddress(store, 'regatta'),
    thumb_url: siteAddress(store, 'sunset.png'),
    text: 'The wind holds at *four*. Questions go to ~events.',
    fields: [{ title: 'Course', value: 'Round the outer buoy, twice' }],
    footer: 'Harbour news',
    footer_icon: icon,
    image_url: siteAddress(store, 'boats.png'),
  };
  // The office post holds two attachments, to show cards below each other. The app's card skips
  // `from`, as it has a message of its own and uses `app_bindings` instead.
  return [
    from('Weather station', [TEXTS.WEATHER_CARD], { override_icon_url: icon }),
    from('News', [news]),
    from('Office', [TEXTS.CONTROLS_CARD, { color: 'warning', title: 'The *keeper’s* diary', text: TEXTS.LONG }]),
    { by: 'logbook', message: 'The card of an app:', props: { app_bindings: [roundCard()] } },
  ];
}

/**
 * Each exhibit singles out one type or state. An empty `priority` with `requested_ack` asks for
 * acknowledgement without calling the post important or urgent.
 */
const states = (): Exhibit[] => [
  { by: 'ray', type: PostTypes.ME, message: '*waves from the fuel dock*' },
  { by: 'sam', type: PostTypes.SYSTEM_AUTO_RESPONDER, message: 'I sleep by day and answer at night.' },
  { by: 'eve', message: 'This one was edited.', isEdited: true },
  { by: 'dan', message: 'This one is pinned.', isPinned: true },
  { by: 'max', message: 'This one is important.', metadata: { priority: { priority: 'important' } } },
  {
    by: 'vic',
    message: 'This one is urgent, and two have acknowledged it.',
    metadata: { priority: { priority: 'urgent', requested_ack: true } },
    acknowledgedBy: ['dan', 'eve'],
  },
  { by: 'bob', message: 'Please acknowledge this one.', metadata: { priority: { priority: '', requested_ack: true } } },
  {
    by: 'quin',
    message: 'This one began a thread.',
    replies: [
      ['jon', 'The first answer.'],
      ['uma', 'The second, with `code` and **weight**.'],
    ],
  },
  {
    by: 'cleo',
    message: 'And this one has reactions.',
    reactions: ['+1 dan', 'thumbsup eve', 'heart ann bob fay', 'harbour kim', 'tada oli pia'],
  },
];
