import { enrol } from '@server/channel/channel_members';
import { newChannel } from '@server/channel/channels';
import { countPost, markRead } from '@server/channel/read_state';
import { newPost } from '@server/post/posts';
import type { Store } from '@server/store';
import { addDefaultChannels, enrolInTeam } from '@server/team/team_members';
import { newTeam } from '@server/team/teams';
import { newUser } from '@server/user/users';
import type { ApiChannel } from '@/types/channel';
import type { ApiUser } from '@/types/user';
import { person } from './people';
import type { Random } from './random';

const TEAMS = 20;
const CHANNELS_IN_TEAM = 245;
const CONVERSATIONS = 100;
const USERS = 20_000;
const POSTS = 100_000;
const PERIOD = 14 * 24 * 60 * 60_000;

const WORDS = (
  'anchor buoy cable deck engine fender gangway harbour island jetty keel line mast north oar pier quay rope sail ' +
  'tide under vessel wind yard crane fog gull hull knot lamp net paint radio ship tow wave boat cargo dock'
).split(' ');

const NOBODY: ReadonlySet<string> = new Set();

/** A big company. `ann` is in every team and channel, everybody else in one team and a few of its channels. */
export function seedBig(store: Store, random: Random, setClock: (time: number) => void) {
  new Company(store, random, setClock).fill();
}

class Company {
  readonly #store: Store;
  readonly #random: Random;
  readonly #setClock: (time: number) => void;
  readonly #ann: ApiUser;
  readonly #sentences: string[];

  constructor(store: Store, random: Random, setClock: (time: number) => void) {
    this.#store = store;
    this.#random = random;
    this.#setClock = setClock;
    this.#ann = person(store, 'ann');
    this.#sentences = Array.from({ length: 5000 }, () => {
      const words = Array.from({ length: 3 + Math.floor(random() * 20) }, () => this.#word());
      return capital(words.join(' '));
    });
  }

  fill() {
    const people = this.#hire();
    for (let number = 0; number < TEAMS; number++) {
      this.#addTeam(
        number,
        people.filter((_, at) => at % TEAMS === number),
      );
    }
    for (const other of people.slice(0, CONVERSATIONS)) {
      const name = [this.#ann.id, other.id].sort().join('__');
      const channel = newChannel(this.#store, { team_id: '', type: 'D', name, display_name: '' });
      for (const user of [this.#ann, other]) enrol(this.#store, channel, { user });
    }
    this.#talk();
  }

  #hire() {
    const { users } = this.#store;
    while (users.size < USERS) {
      const user = newUser(this.#store, `${this.#word()}.${this.#word()}${users.size}`);
      Object.assign(user, { first_name: capital(this.#word()), last_name: capital(this.#word()) });
      users.set(user.id, user);
    }
    return [...users.values()].filter((user) => user !== this.#ann && !user.is_bot && !user.delete_at);
  }

  #addTeam(number: number, people: ApiUser[]) {
    const name = number ? `${this.#word()}-${number}` : 'harbour';
    const team = newTeam(this.#store, name, capital(name.replace('-', ' ')));
    const common = addDefaultChannels(this.#store, team);
    const channels = Array.from({ length: CHANNELS_IN_TEAM - common.length }, (_, at) => {
      const words = `${this.#word()} ${this.#word()} ${at}`;
      const names = { name: words.replaceAll(' ', '-'), display_name: capital(words) };
      return newChannel(this.#store, { team_id: team.id, type: this.#random() < 0.2 ? 'P' : 'O', ...names });
    });
    enrolInTeam(this.#store, team, { user: this.#ann, scheme_admin: true });
    for (const channel of [...common, ...channels])
      enrol(this.#store, channel, { user: this.#ann, scheme_admin: true });
    for (const user of people) {
      enrolInTeam(this.#store, team, { user });
      const some = [this.#pick(channels), this.#pick(channels), this.#pick(channels)];
      for (const channel of new Set([...common, ...some])) enrol(this.#store, channel, { user });
    }
  }

  /** Adds the posts: a third of them in 50 busy channels, a fifth as replies. `ann` has read nine channels of ten. */
  #talk() {
    const { channels, channelMembers } = this.#store;
    const all = [...channels.values()];
    const members = new Map(all.map(({ id }) => [id, [...channelMembers.ofLeft(id).keys()]]));
    const start = Date.now() - PERIOD;
    for (let at = 0; at < POSTS; at++) {
      this.#setClock(Math.round(start + (at * PERIOD) / POSTS));
      const channel = this.#pick(this.#random() < 0.33 ? all.slice(0, 50) : all);
      this.#write(channel, this.#pick(members.get(channel.id) ?? []));
    }
    all.forEach((channel, at) => {
      const member = channelMembers.get(channel.id, this.#ann.id);
      if (member && at % 10) markRead(channel, member, this.#store.now());
    });
  }

  #write(channel: ApiChannel, user_id: string) {
    const { posts, threadMembers } = this.#store;
    const last = posts.inChannel(channel.id).at(-1);
    const root = last && this.#random() < 0.2 ? (posts.get(last.root_id) ?? last) : undefined;
    const draft = { channel_id: channel.id, user_id, root_id: root?.id ?? '', message: this.#pick(this.#sentences) };
    const post = newPost(this.#store, channel, draft);
    posts.add(post);
    countPost(this.#store, channel, { post, mentioned: NOBODY });
    if (!root) return;
    const member = { following: true, last_viewed_at: post.create_at, update_at: post.create_at };
    for (const id of [root.user_id, user_id]) threadMembers.set(root.id, id, { ...member });
  }

  #word() {
    return this.#pick(WORDS);
  }

  #pick<Entry>(list: readonly Entry[]) {
    const entry = list[Math.floor(this.#random() * list.length)];
    if (entry === undefined) throw new Error('The list is empty');
    return entry;
  }
}

const capital = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);
