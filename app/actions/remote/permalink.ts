/** Finds and fetches the post that a link names. */
import { attemptLocally } from '@/actions/attempt';
import { isRefusal } from '@/actions/resync';
import { General } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { Database } from '@/database/objects/database';
import { getChannelById, getMyChannel } from '@/database/queries/channel';
import { getPostById } from '@/database/queries/post';
import { getCurrentTeamId } from '@/database/queries/system';
import { getMyTeamById, getTeamByName } from '@/database/queries/team';
import type { ApiPost } from '@/types/post';
import type { ApiTeam } from '@/types/team';
import { inTurn } from '@/utils/async/in_turn';
import { ensureString } from '@/utils/values';
import { joinChannel } from './channel_membership';
import { fetchChannelById, fetchMyChannel } from './load_channels';
import { fetchPostById, fetchPostsAround, fetchPostThread } from './post';
import { removeCurrentUserFromTeam } from './team';
import { enterLinkedTeam } from './team_link';

/** How many posts are shown before and after the linked one. */
const NEIGHBOURS = 5;

export interface PostLocation {
  channelId: string;
  /** The id of the thread's first post if the post is a reply, else "". */
  rootId: string;
}

/** The question to the user before the post is shown. */
export interface JoinPrompt {
  channelName: string;
  /** The team of the channel to join. */
  teamId: string;
  /** The display name of the team that was joined for the link, if one was. */
  joinedTeamName?: string;
  /** The channel is private, or the joined team isn't open to all. */
  isPrivate: boolean;
}

export interface LinkedPost extends PostLocation {
  prompt?: JoinPrompt;
}

/**
 * One opening of a permalink. The server only tells members about a team, so the link's team is joined before the user
 * is asked. `end` leaves the team again, unless the user has joined the post's channel by then. The next visit waits
 * until the team is left: otherwise it would find the user in the team, and lose the team half-way.
 */
export class PermalinkVisit {
  /** Why it isn't known whether the post exists: the server didn't answer. */
  failure?: Error;
  readonly #serverUrl: string;
  readonly #earlierVisits: Promise<void>;
  #joinedTeam?: ApiTeam;
  /** The running request to join the team, later the channel. */
  #joining?: Promise<unknown>;
  #leaving?: Promise<unknown>;
  #hasEnded = false;

  constructor(serverUrl: string) {
    this.#serverUrl = serverUrl;
    this.#earlierVisits = this.#inTurn(async () => {});
  }

  /** Resolves to undefined when the user can't view the post. */
  async find(postId: string, teamName: string): Promise<LinkedPost | undefined> {
    const { found } = await attemptLocally('error on finding a linked post', this.#serverUrl, async ({ database }) => ({
      found: (await findStored(database, postId)) ?? (await this.#findOnServer(database, postId, teamName)),
    }));
    if (!found) this.#leaveTeam();
    return found;
  }

  /** Joins the post's channel, after the user has agreed. Resolves to false when that fails. */
  async join(teamId: string, channelId: string): Promise<boolean> {
    const joining = attemptLocally('error on joining a linked channel', this.#serverUrl, async ({ database }) => {
      // Direct messages and channels that every team member joins need no request.
      if (await getMyChannel(database, channelId)) return {};
      return teamId ? joinChannel(this.#serverUrl, teamId, { channelId }) : { error: new Error('no team to join in') };
    });
    this.#joining = joining;
    const { error } = await joining;
    if (!error && !this.#hasEnded) this.#joinedTeam = undefined;
    return !error;
  }

  end(): Promise<void> {
    this.#hasEnded = true;
    return this.#inTurn(async () => {
      // Otherwise, a running request would store the team or channel after it was left.
      await this.#joining;
      this.#leaveTeam();
      await this.#leaving;
    });
  }

  async #findOnServer(database: Database, postId: string, teamName: string): Promise<LinkedPost | undefined> {
    await this.#earlierVisits;
    if (teamName && !(await isStoredMember(database, teamName)) && !this.#hasEnded) {
      this.#joining = this.#enterTeam(teamName);
      await this.#joining;
    }
    if (this.#hasEnded) return undefined;
    const { error, post } = await fetchPostById(this.#serverUrl, postId, { fetchOnly: true });
    const place = post ? await findChannel(this.#serverUrl, database, post.channel_id) : { error };
    this.failure = failureOf(place.error);
    const { channel } = place;
    if (!post || !channel) return undefined;
    if (channel.teamId && channel.teamId !== this.#joinedTeam?.id) this.#leaveTeam();

    const team = this.#joinedTeam;
    const location = { channelId: post.channel_id, rootId: ensureString(post.root_id) };
    if (channel.isMember && !team) return location;
    const prompt = {
      channelName: channel.displayName,
      teamId: channel.teamId || (await getCurrentTeamId(database)),
      joinedTeamName: team && ensureString(team.display_name),
      isPrivate: channel.needsInvitation || (team !== undefined && !team.allow_open_invite),
    };
    return { ...location, prompt };
  }

  async #enterTeam(teamName: string) {
    const { team, hasJoined } = await enterLinkedTeam(this.#serverUrl, teamName);
    if (hasJoined) this.#joinedTeam = team;
  }

  #leaveTeam() {
    if (this.#joinedTeam) this.#leaving = removeCurrentUserFromTeam(this.#serverUrl, this.#joinedTeam.id);
    this.#joinedTeam = undefined;
  }

  #inTurn(work: () => Promise<void>) {
    return inTurn('permalink', this.#serverUrl, work);
  }
}

async function findStored(database: Database, postId: string): Promise<PostLocation | undefined> {
  const post = await getPostById(database, postId);
  const channel = post && (await getChannelById(database, post.channelId));
  return post && channel && { channelId: channel.id, rootId: post.rootId };
}

async function isStoredMember(database: Database, teamName: string): Promise<boolean> {
  const team = await getTeamByName(database, teamName);
  return Boolean(team && (await getMyTeamById(database, team.id)));
}

/** Undefined if the server has refused a request: it would do so again. */
const failureOf = (error?: Error) => (isRefusal(error) ? undefined : error);

interface LinkedChannel {
  isMember: boolean;
  teamId: string;
  displayName: string;
  needsInvitation: boolean;
}

async function findChannel(
  serverUrl: string,
  database: Database,
  channelId: string,
): Promise<{ channel?: LinkedChannel; error?: Error }> {
  const mine = (await getMyChannel(database, channelId)) && (await getChannelById(database, channelId));
  if (mine) {
    const { teamId, displayName } = mine;
    return { channel: { isMember: true, teamId, displayName, needsInvitation: false } };
  }
  const { error, channel } = await fetchChannelById(serverUrl, channelId);
  if (!channel) return { error };
  // Somebody may have added the user while the app was closed, and the load hasn't brought the channel yet.
  const own = channel.team_id ? await fetchMyChannel(serverUrl, channelId) : undefined;
  if (failureOf(own?.error)) return { error: own?.error };
  const needsInvitation = channel.type === General.PRIVATE_CHANNEL;
  const displayName = ensureString(channel.display_name);
  return { channel: { isMember: Boolean(own?.memberships), teamId: channel.team_id, displayName, needsInvitation } };
}

/**
 * Fetches and stores the linked post with its neighbours, and resolves to their ids. While threads are collapsed, a
 * reply's neighbours are those in its thread, else those in the channel. If the server doesn't answer, resolves to the
 * linked post alone if it is stored, or else to the `failure`. If the user can't view the post, neither is set.
 */
export async function fetchLinkedPosts(
  serverUrl: string,
  postId: string,
  { place: { channelId, rootId }, isCRTEnabled }: { place: PostLocation; isCRTEnabled: boolean },
): Promise<{ postIds?: string[]; failure?: Error }> {
  const isInThread = isCRTEnabled && rootId !== '';
  const { error, posts = [] } = isInThread
    ? await fetchPostThread(serverUrl, rootId, { fetchAll: true })
    : await fetchPostsAround(serverUrl, channelId, { postId, perPage: NEIGHBOURS, isCRTEnabled });
  const ids = (isInThread ? processThreadPosts(posts, postId) : posts).map(({ id }) => id);
  if (ids.includes(postId)) return { postIds: ids };
  const failure = failureOf(error);
  return failure && (await isStored(serverUrl, postId)) ? { postIds: [postId] } : { failure };
}

async function isStored(serverUrl: string, postId: string): Promise<boolean> {
  const { database } = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
  return (await getPostById(database, postId)) !== undefined;
}

function processThreadPosts(posts: readonly ApiPost[], postId: string): ApiPost[] {
  const sorted = posts.toSorted((one, other) => one.create_at - other.create_at);
  const index = sorted.findIndex(({ id }) => id === postId);
  return sorted.slice(Math.max(0, index - NEIGHBOURS), index + NEIGHBOURS + 1);
}
