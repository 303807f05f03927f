/** What a server says to one person, in the same words in which `stored.ts` tells what a store holds. */

import type { PlainClient } from '@server/testing/plain_client';
import type { ApiChannelBookmark } from '@/types/bookmark';
import type { ApiCategories } from '@/types/category';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import type { ApiClientConfig } from '@/types/config';
import type { ApiCustomEmoji } from '@/types/emoji';
import type { ApiGroup } from '@/types/group';
import type { ApiPost, ApiPostList } from '@/types/post';
import type { ApiPreference } from '@/types/preference';
import type { ApiRole } from '@/types/role';
import type { ApiTeam, ApiTeamMembership } from '@/types/team';
import type { ApiThreads } from '@/types/thread';
import type { ApiUser, ApiUserStatus } from '@/types/user';
import { processIsCRTEnabled } from '@/utils/post/crt';
import { filterPreferences, getTeammateNameDisplaySetting } from '@/utils/user/preference';
import { displayGroupMessageName } from '@/utils/user/user';

export type Picture = Record<
  | ('config' | 'me' | 'roles' | 'groups' | 'teams' | 'channels' | 'categories' | 'preferences' | 'threads')
  | ('emojis' | 'bookmarks' | 'members'),
  string[]
>;

export interface Stretch {
  /** For a stretch of a channel's posts. `earliest` and `latest` are its limits. */
  channelId?: string;
  earliest?: number;
  latest?: number;
  /** For the answers in a thread, from `earliest` on. */
  rootId?: string;
  posts: string[];
}

export interface Sent {
  /** The id under which it was pending. */
  id: string;
  channelId: string;
  rootId: string;
  message: string;
}

const MANY = 'per_page=10000';

/** With this begin the names of what is compared only where a device has heard of it from the beginning. */
export const NEWS = 'news-';

/** What the server says to somebody who has a channel open. Its count of new messages is the device's own matter. */
export async function askPicture(person: PlainClient, openId?: string): Promise<Picture> {
  const [config, me, { status }, groups, emojis, teams, teamMembers, listed, members, preferences] = await Promise.all([
    person.ask<ApiClientConfig>('GET', '/config/client'),
    person.ask<ApiUser>('GET', '/users/me'),
    person.ask<ApiUserStatus>('GET', '/users/me/status'),
    person.ask<ApiGroup[]>('GET', '/users/me/groups'),
    person.ask<ApiCustomEmoji[]>('GET', `/emoji?${MANY}`),
    person.ask<ApiTeam[]>('GET', '/users/me/teams'),
    person.ask<ApiTeamMembership[]>('GET', '/users/me/teams/members'),
    person.ask<ApiChannel[]>('GET', '/users/me/channels'),
    person.ask<ApiChannelMembership[]>('GET', `/users/me/channel_members?${MANY}`),
    person.ask<ApiPreference[]>('GET', '/users/me/preferences'),
  ]);
  const isCollapsed = processIsCRTEnabled(preferences, config);
  const nameFormat = getTeammateNameDisplaySetting(preferences, undefined);
  const teamNames = new Map([['', '-'], ...teams.map(({ id, name }): [string, string] => [id, name])]);
  const shown = listed.filter(({ team_id }) => teamNames.has(team_id)); // the others' teams are archived
  const channels = await Promise.all(shown.map((channel) => withShownName(person, channel, nameFormat)));
  const teamIds = new Map(channels.map(({ id, team_id }) => [id, team_id]));
  const memberships = new Map(members.map((member) => [member.channel_id, member]));
  const names = new Map(channels.map(({ id, name }) => [id, name]));
  const ofTeams = await Promise.all(
    teams.map(async ({ id, name }) => ({
      name,
      ...(await person.ask<ApiCategories>('GET', `/users/me/teams/${id}/channels/categories`)),
      ...(await person.ask<ApiThreads>('GET', `/users/me/teams/${id}/threads?${MANY}`)),
      ...(await person.ask<{ groups: ApiGroup[] }>('GET', `/teams/${id}/groups`)),
    })),
  );
  const rolesIn = new Map(teamMembers.map(({ roles, team_id }) => [team_id, roles]));
  const owned = [
    me.roles,
    ...teams.map(({ id }) => rolesIn.get(id)),
    ...shown.map(({ id }) => memberships.get(id)?.roles),
  ];
  const roles = await person.ask<ApiRole[]>('POST', '/roles/names', [...new Set(owned.join(' ').split(' '))]);
  const news = channels.filter(({ name }) => name.startsWith(NEWS));
  const threads = new Map(ofTeams.flatMap((team) => (team.threads ?? []).map((thread) => [thread.id, thread])));
  return {
    config: [config.CollapsedThreads ?? '', config.SiteName ?? ''],
    me: [`${me.notify_props?.mention_keys} | ${me.roles} ${status}`],
    roles: roles.map(({ name, permissions }) => `${name} ${JSON.stringify(permissions)}`).sort(),
    groups: [{ name: 'me', groups }, ...ofTeams]
      .flatMap((owner) => owner.groups.map(({ name }) => `${owner.name} ${name}`))
      .sort(),
    teams: teams.map(({ id, display_name, name }) => `${name} ${display_name} ${rolesIn.get(id)}`).sort(),
    channels: channels
      .map((channel) => {
        const member = memberships.get(channel.id);
        const news = channel.id === openId ? 'open' : countNews(channel, member, { isCollapsed });
        const { display_name, header, name, type } = channel;
        const words = `${name} ${display_name} | ${type} ${header} | ${news} ${member?.notify_props.mark_unread}`;
        return `${teamNames.get(channel.team_id)} ${words}`;
      })
      .sort(),
    categories: ofTeams
      .sort((a, b) => (a.name < b.name ? -1 : 1))
      .flatMap(({ name, categories }) =>
        categories.map(({ channel_ids, display_name, type }) => {
          const listed = channel_ids.flatMap((id) => names.get(id) ?? []);
          return `${name} ${type} ${display_name}: ${listed.join(' ')}`;
        }),
      ),
    preferences: filterPreferences(preferences)
      .map(({ category, name, value }) => `${category} ${name} ${value}`)
      .sort(),
    threads: isCollapsed
      ? Array.from(threads.values())
          .filter(({ post, reply_count }) => reply_count && names.has(post?.channel_id ?? ''))
          .map(
            (one) =>
              `${one.id} ${one.reply_count} replies ${one.unread_replies} unread ${one.unread_mentions} mentions ${teamIds.get(one.post?.channel_id ?? '')}`,
          )
          .sort()
      : [],
    emojis: emojis.flatMap(({ name }) => (name.startsWith(NEWS) ? name : [])).sort(),
    bookmarks: await askEach(news, async ({ id, name }) =>
      (await person.ask<ApiChannelBookmark[]>('GET', `/channels/${id}/bookmarks`)).map(
        ({ display_name, sort_order }) => `${name} ${sort_order} ${display_name}`,
      ),
    ),
    members: await askEach(news, async ({ id, name }) =>
      (await person.ask<ApiChannelMembership[]>('GET', `/channels/${id}/members`)).map(
        ({ user_id }) => `${name} ${user_id}`,
      ),
    ),
  };
}

export const askIsCollapsed = async (person: PlainClient) =>
  processIsCRTEnabled(
    await person.ask<ApiPreference[]>('GET', '/users/me/preferences'),
    await person.ask<ApiClientConfig>('GET', '/config/client'),
  );

const askEach = async (channels: ApiChannel[], ask: (channel: ApiChannel) => Promise<string[]>) =>
  (await Promise.all(channels.map(ask))).flat().sort();

/** Direct and group messages are named after the others in them. */
async function withShownName(person: PlainClient, channel: ApiChannel, nameFormat: string): Promise<ApiChannel> {
  if (channel.team_id) return channel;
  const users = await person.ask<ApiUser[]>('GET', `/users?in_channel=${channel.id}`);
  return {
    ...channel,
    display_name: displayGroupMessageName(users, {
      locale: 'en',
      teammateNameDisplay: nameFormat,
      excludeUserId: person.id,
    }),
  };
}

function countNews(
  channel: ApiChannel,
  member: ApiChannelMembership | undefined,
  { isCollapsed }: { isCollapsed: boolean },
): string {
  const [total, read, mentions] = isCollapsed
    ? [channel.total_msg_count_root, member?.msg_count_root, member?.mention_count_root]
    : [channel.total_msg_count, member?.msg_count, member?.mention_count];
  const unread = (total ?? 0) - (read ?? 0);
  return `${unread} unread ${mentions} mentions`;
}

/**
 * The same stretches, with the posts that the server has there. The newest stretch of a channel reaches to its end.
 * Threads that weren't opened may lack posts.
 */
export async function askStretches(
  person: PlainClient,
  stretches: Stretch[],
  { wereOpened }: { wereOpened: boolean },
): Promise<Stretch[]> {
  const isCollapsed = await askIsCollapsed(person);
  const newest = new Map<string | undefined, number>();
  for (const { channelId, latest = 0 } of stretches) {
    newest.set(channelId, Math.max(latest, newest.get(channelId) ?? 0));
  }
  return Promise.all(
    stretches.map(async (stretch) => {
      const { channelId, rootId, earliest = 0, latest = 0 } = stretch;
      const path = rootId ? `/posts/${rootId}/thread` : `/channels/${channelId}/posts?${MANY}`;
      const posts = await askPosts(person, `${path}${isCollapsed && !rootId ? '&collapsedThreads=true' : ''}`);
      const end = newest.get(channelId) === latest ? Number.POSITIVE_INFINITY : latest;
      const isExpected = (id: string) => wereOpened || stretch.posts.some((post) => post.startsWith(id));
      const wanted = ({ id, create_at, delete_at }: ApiPost) =>
        !delete_at && create_at >= earliest && (rootId ? id !== rootId && isExpected(id) : create_at <= end);
      const found = posts.filter(wanted).sort((a, b) => a.create_at - b.create_at);
      return { ...stretch, posts: found.map(toText) };
    }),
  );
}

function toText({ id, message, is_pinned, metadata }: ApiPost): string {
  const marks = [
    ...(metadata?.reactions ?? []).map(({ emoji_name, user_id }) => ` ${emoji_name} ${user_id}`),
    ...(metadata?.acknowledgements ?? []).map(({ user_id }) => ` acknowledged ${user_id}`),
  ];
  return `${id} ${message} ${Number(is_pinned)}${marks.sort().join('')}`;
}

export async function askSaved(person: PlainClient): Promise<string[]> {
  const [{ order, posts }, members] = await Promise.all([
    person.ask<ApiPostList>('GET', `/users/me/posts/flagged?${MANY}`),
    person.ask<ApiChannelMembership[]>('GET', `/users/me/channel_members?${MANY}`),
  ]);
  return Object.values(posts)
    .filter(({ id, channel_id }) => order.includes(id) && members.some((member) => member.channel_id === channel_id))
    .map(({ id, message }) => `${id} ${message}`)
    .sort();
}

/** Gives each of these messages as often as the server has it. One whose thread was deleted counts as there. */
export async function askSent(person: PlainClient, sent: Sent[]): Promise<Sent[]> {
  const channelIds = [...new Set(sent.map(({ channelId }) => channelId))];
  const posts = (await Promise.all(channelIds.map((id) => askPosts(person, `/channels/${id}/posts?since=1`)))).flat();
  return sent.flatMap((message) =>
    posts.some(({ id, delete_at }) => id === message.rootId && delete_at)
      ? message
      : posts
          .filter(({ pending_post_id, props }) => [pending_post_id, props?.sent].includes(message.id))
          .map(() => message),
  );
}

/** Gives no posts where the server refuses: the device shouldn't have any either. */
async function askPosts(person: PlainClient, path: string): Promise<ApiPost[]> {
  const { posts = {} }: Partial<ApiPostList> = await (await person.fetch('GET', path)).json();
  return Object.values(posts);
}
