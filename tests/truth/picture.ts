/** What a server says to one person, in the same words in which `device.ts` tells what a store holds. */

import type { PlainClient } from '@server/testing/plain_client';
import type { ApiCategories } from '@/types/category';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import type { ApiPost, ApiPostList } from '@/types/post';
import type { ApiPreference } from '@/types/preference';
import type { ApiTeam } from '@/types/team';
import type { ApiThreads } from '@/types/thread';
import { filterPreferences } from '@/utils/preference';

export type Picture = Record<'teams' | 'channels' | 'categories' | 'preferences' | 'threads', string[]>;

export interface Stretch {
  /** Of a channel's posts. */
  channelId?: string;
  earliest?: number;
  latest?: number;
  /** Of the answers in a thread. */
  rootId?: string;
  posts: string[];
}

const MANY = 'per_page=1000';

export async function askPicture(person: PlainClient, isCollapsed: boolean): Promise<Picture> {
  const [teams, channels, members, preferences] = await Promise.all([
    person.ask<ApiTeam[]>('GET', '/users/me/teams'),
    person.ask<ApiChannel[]>('GET', '/users/me/channels'),
    person.ask<ApiChannelMembership[]>('GET', `/users/me/channel_members?${MANY}`),
    person.ask<ApiPreference[]>('GET', '/users/me/preferences'),
  ]);
  const memberships = new Map(members.map((member) => [member.channel_id, member]));
  const names = new Map(channels.map(({ id, name }) => [id, name]));
  const ofTeams = await Promise.all(
    teams.map(async ({ id, name }) => ({
      name,
      ...(await person.ask<ApiCategories>('GET', `/users/me/teams/${id}/channels/categories`)),
      ...(await person.ask<ApiThreads>('GET', `/users/me/teams/${id}/threads?${MANY}`)),
    })),
  );
  const threads = new Map(ofTeams.flatMap((team) => (team.threads ?? []).map((thread) => [thread.id, thread])));
  return {
    teams: teams.map(({ name }) => name).sort(),
    channels: channels.map((channel) => describe(channel, memberships.get(channel.id), isCollapsed)).sort(),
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
              `${one.id} ${one.reply_count} replies ${one.unread_replies} unread ${one.unread_mentions} mentions`,
          )
          .sort()
      : [],
  };
}

function describe(channel: ApiChannel, member: ApiChannelMembership | undefined, isCollapsed: boolean): string {
  const { display_name, header, name, type } = channel;
  const [total, read, mentions] = isCollapsed
    ? [channel.total_msg_count_root, member?.msg_count_root, member?.mention_count_root]
    : [channel.total_msg_count, member?.msg_count, member?.mention_count];
  const unread = (total ?? 0) - (read ?? 0);
  const shownName = type === 'O' || type === 'P' ? display_name : '';
  return `${name} ${shownName} | ${type} ${header} | ${unread} unread ${mentions} mentions ${member?.notify_props.mark_unread}`;
}

/** The same stretches, with the posts that the server has there. The newest of a channel reaches to its end. */
export async function askStretches(
  person: PlainClient,
  stretches: Stretch[],
  isCollapsed: boolean,
): Promise<Stretch[]> {
  const newest = new Map<string | undefined, number>();
  for (const { channelId, latest = 0 } of stretches) {
    newest.set(channelId, Math.max(latest, newest.get(channelId) ?? 0));
  }
  return Promise.all(
    stretches.map(async (stretch) => {
      const { channelId, rootId, earliest = 0, latest = 0 } = stretch;
      const path = rootId ? `/posts/${rootId}/thread` : `/channels/${channelId}/posts?${MANY}`;
      const { posts } = await person.ask<ApiPostList>(
        'GET',
        `${path}${isCollapsed && !rootId ? '&collapsedThreads=true' : ''}`,
      );
      const end = newest.get(channelId) === latest ? Number.POSITIVE_INFINITY : latest;
      const wanted = ({ id, create_at, delete_at }: ApiPost) =>
        !delete_at && (rootId ? id !== rootId : create_at >= earliest && create_at <= end);
      const found = Object.values(posts)
        .filter(wanted)
        .sort((a, b) => a.create_at - b.create_at);
      return { ...stretch, posts: found.map(toText) };
    }),
  );
}

function toText({ channel_id, id, message, is_pinned, metadata }: ApiPost): string {
  const reactions = (metadata?.reactions ?? []).map(({ emoji_name, user_id }) => ` ${emoji_name} ${user_id}`);
  return `${channel_id} ${id} ${message} ${Number(is_pinned)}${reactions.sort().join('')}`;
}
