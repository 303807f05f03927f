import { newBookmark } from '@server/bookmark/bookmarks';
import { enrol } from '@server/channel/channel_members';
import { newChannel } from '@server/channel/channels';
import { directChannel, groupChannel } from '@server/channel/conversations';
import type { Chat } from '@server/chat';
import { addGroup } from '@server/group/groups';
import { addPost } from '@server/post/posts';
import type { Store } from '@server/store';
import { addDefaultChannels, enrolInTeam } from '@server/team/team_members';
import { newTeam } from '@server/team/teams';
import type { ApiChannel } from '@/types/channel';
import type { ApiTeam } from '@/types/team';
import { addEmojis } from './emojis';
import { ACCOUNTS, person } from './people';
import { type Happening, playLamps, playTalk, playWeather } from './play';
import { playShowroom } from './showroom';
import { HEADER, PURPOSE } from './showroom_texts';
import { TALK } from './talk';

const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

interface SeedChannel {
  display_name: string;
  header?: string;
  purpose?: string;
  /** The members' names. Without them everybody is a member, except `gus`. */
  members?: string;
  secret?: boolean;
  shared?: boolean;
}

const CHANNELS: Record<string, SeedChannel> = {
  boats: { display_name: 'Boats', purpose: 'What floats, and what should', header: 'High water: **10:40**, **23:05**' },
  board: { display_name: 'Board', members: 'ann bob eve', secret: true },
  events: { display_name: 'Events', purpose: 'Regattas, fairs and open days' },
  logbook: { display_name: 'Logbook', purpose: 'Weather, every half hour' },
  photos: { display_name: 'Photos', members: 'ann bob cleo fay lea pia uma' },
  repairs: { display_name: 'Repairs', purpose: 'Something broken? Say it here' },
  showroom: { display_name: 'Showroom', purpose: PURPOSE, header: HEADER },
  'summer-fair': { display_name: 'Summer Fair' },
  'tide-tables': { display_name: 'Tide Tables', members: 'fay kim uma', shared: true },
};

/** The channels where the last paragraph of the talk is still unread. */
const UNREAD = ['off-topic', 'repairs', '@ann @bob'];

/** A small harbour: its people, and their talk of the last days. `setClock` sets the time for what is added next. */
export function seedHarbour(chat: Chat, setClock: (time: number) => void) {
  const now = Date.now();
  setClock(now - 30 * DAY);
  const channels = addPlaces(chat);
  const happenings: Happening[] = Object.entries(TALK).flatMap(([key, text], at) =>
    playTalk(chat, find(channels, key), { text, end: now - (45 + at * 7) * MINUTE, unread: UNREAD.includes(key) }),
  );
  happenings.push(...playWeather(chat, find(channels, 'logbook'), now));
  happenings.push(...playLamps(chat, find(channels, 'lamps'), now));
  happenings.push(...playShowroom(chat, find(channels, 'showroom'), now - 3 * 60 * MINUTE));
  for (const { time, happen } of happenings.sort((a, b) => a.time - b.time)) {
    setClock(time);
    happen();
  }
  setClock(now - MINUTE);
  addExtras(chat, channels);
}

function find(channels: Map<string, ApiChannel>, key: string) {
  const channel = channels.get(key);
  if (!channel) throw new Error(`There is no channel ${key}`);
  return channel;
}

function addPlaces(chat: Chat) {
  const { store } = chat;
  const harbour = Object.assign(newTeam(store, 'harbour', 'Harbour'), { description: 'Piers, boats and people' });
  const channels = new Map(addDefaultChannels(store, harbour).map((channel) => [channel.name, channel]));
  for (const [name, { members, secret, ...about }] of Object.entries(CHANNELS)) {
    const channel = newChannel(store, { team_id: harbour.id, type: secret ? 'P' : 'O', name, ...about });
    channel.creator_id = person(store, 'ann').id;
    channels.set(name, channel);
  }
  // `wes` has no team yet.
  for (const name of ACCOUNTS.filter((one) => one !== 'wes')) {
    const user = person(store, name);
    enrolInTeam(store, harbour, { user, scheme_admin: name === 'ann' });
    for (const channel of channels.values()) {
      const members = CHANNELS[channel.name]?.members?.split(' ');
      if (members?.includes(name) ?? name !== 'gus') enrol(store, channel, { user, scheme_admin: name === 'ann' });
    }
  }
  enrol(store, find(channels, 'boats'), { user: person(store, 'gus') });
  channels.set('lamps', addLighthouse(store));
  channels.set('customs', addCoastGuard(store));

  for (const names of Object.keys(TALK).filter((key) => key.startsWith('@'))) {
    const people = names.split(' ').map((name) => person(store, name.slice(1)));
    channels.set(names, people.length === 2 ? directChannel(chat, people) : groupChannel(chat, people));
  }
  return channels;
}

/** An open team that can be joined. Gives its channel "Lamps". */
function addLighthouse(store: Store) {
  const team = newTeam(store, 'lighthouse', 'Lighthouse');
  const lamps = newChannel(store, { team_id: team.id, type: 'P', name: 'lamps', display_name: 'Lamps' });
  enrolAll(store, team, { channels: [...addDefaultChannels(store, team), lamps], names: ['kim', 'lea', 'max'] });
  return lamps;
}

/** A team that takes only those who are invited. Gives its channel "Customs". */
function addCoastGuard(store: Store) {
  const team = Object.assign(newTeam(store, 'coast-guard', 'Coast Guard'), { type: 'I', allow_open_invite: false });
  const customs = newChannel(store, { team_id: team.id, type: 'O', name: 'customs', display_name: 'Customs' });
  enrolAll(store, team, { channels: [...addDefaultChannels(store, team), customs], names: ['tess', 'vic'] });
  return customs;
}

/** The first one is the team's admin. */
function enrolAll(store: Store, team: ApiTeam, { channels, names }: { channels: ApiChannel[]; names: string[] }) {
  for (const name of names) {
    enrolInTeam(store, team, { user: person(store, name), scheme_admin: name === names[0] });
    for (const channel of channels) enrol(store, channel, { user: person(store, name) });
  }
}

function addExtras(chat: Chat, channels: Map<string, ApiChannel>) {
  const { store } = chat;
  const ann = person(store, 'ann').id;
  find(channels, 'summer-fair').delete_at = store.now();
  addEmojis(store, ann);
  const idsOf = (names: string) => names.split(' ').map((name) => person(store, name).id);
  addGroup(store, 'builders', { display_name: 'Boat builders', userIds: idsOf('bob hal ivy nia') });
  addGroup(store, 'crew', { display_name: 'Ferry crew', userIds: idsOf('max sam vic') });
  for (const [name, link_url] of [
    ['Tides', 'https://example.com/tides'],
    ['Slipway plan', 'https://example.com/slipway'],
  ] as const) {
    Object.assign(newBookmark(store, find(channels, 'boats').id, { owner_id: ann, display_name: name }), { link_url });
  }
  describePeople(store);
  const text = 'Be kind, wear a life vest, and **never** feed the gulls.';
  store.terms = { id: store.newId(), create_at: store.now(), user_id: ann, text };
  store.config.CustomTermsOfServiceId = store.terms.id;
  askForDecision(chat, find(channels, 'repairs'));
}

/** Gives two people profile attributes, and two a time zone of their own. */
function describePeople(store: Store) {
  const [pier, boat] = [store.newId(), store.newId()];
  store.attributeFields.push(
    { id: pier, name: 'Pier', type: 'text', attrs: { sort_order: 0 } },
    { id: boat, name: 'Boat', type: 'text', attrs: { sort_order: 1 } },
  );
  store.attributeValues.set(person(store, 'cleo').id, { [pier]: 'North 4', [boat]: 'Little Tern' });
  store.attributeValues.set(person(store, 'max').id, { [boat]: 'The ferry' });
  for (const [name, manualTimezone] of Object.entries({ max: 'Europe/Berlin', uma: 'Asia/Kolkata' })) {
    person(store, name).timezone = { useAutomaticTimezone: 'false', automaticTimezone: '', manualTimezone };
  }
}

/** A message with buttons and a menu. */
function askForDecision(chat: Chat, channel: ApiChannel) {
  const attachment = {
    color: '#1c58d9',
    title: 'New cable for the winch',
    text: 'Asked for by @bob',
    fields: [
      { title: 'Price', value: '240 €', short: true },
      { title: 'Delivery', value: '3 days', short: true },
    ],
    actions: [
      { id: 'approved', name: 'Approve', type: 'button', style: 'primary' },
      { id: 'refused', name: 'Refuse', type: 'button', style: 'danger' },
      { id: 'assign', name: 'Assign to…', type: 'select', data_source: 'users' },
      { id: 'report', name: 'Write a report', type: 'button' },
    ],
  };
  const props = { from_webhook: 'true', override_username: 'Requests', attachments: [attachment] };
  const bot = person(chat.store, 'logbook');
  addPost(chat, { channel_id: channel.id, user_id: bot.id, message: '', props });
}
