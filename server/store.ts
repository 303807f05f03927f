import { defaultCallSettings } from '@server/call/call_config';
import type { VoiceCall } from '@server/call/voice_call';
import { PostsTable } from '@server/post/posts_table';
import { type Random, randomId } from '@server/seed/random';
import type { ApiChannelBookmark } from '@/types/bookmark';
import type { ApiCategory } from '@/types/category';
import type { ApiChannel, ApiChannelMembership } from '@/types/channel';
import type { ApiClientConfig } from '@/types/config';
import type { ApiCustomEmoji } from '@/types/emoji';
import type { ApiFileInfo } from '@/types/file';
import type { ApiGroup } from '@/types/group';
import type { ApiPreference } from '@/types/preference';
import type { ApiProfileAttributeField, ApiProfileAttributeValues } from '@/types/profile_attribute';
import type { ApiReaction } from '@/types/reaction';
import type { ApiRole } from '@/types/role';
import type { ApiSession } from '@/types/session';
import type { ApiChannelRetentionPolicy, ApiTeamRetentionPolicy, ApiTermsOfService } from '@/types/system';
import type { ApiTeam, ApiTeamMembership } from '@/types/team';
import type { ApiUser, ApiUserStatus } from '@/types/user';
import { Links } from './links';

/** What a thread is to one user. */
export interface ThreadMember {
  following: boolean;
  last_viewed_at: number;
  /** When one of the two fields above was last changed. */
  update_at: number;
}

export interface StoredFile {
  info: ApiFileInfo & { id: string; user_id: string; channel_id: string };
  content: Buffer;
  /** A smaller picture, where there is one. */
  thumbnail?: Buffer;
}

export interface Picture {
  content: Buffer | string;
  type: string;
}

/** Everything that the server knows, in memory. */
export class Store {
  readonly config: ApiClientConfig = {};
  readonly roles = new Map<string, ApiRole>(); // by name

  readonly users = new Map<string, ApiUser>();
  readonly passwords = new Map<string, string>(); // by user, of those who don't use the common one
  readonly mfaCodes = new Map<string, string>(); // by user
  readonly statuses = new Map<string, ApiUserStatus>();
  readonly sessions = new Map<string, ApiSession>(); // by token
  readonly preferences = new Map<string, Map<string, ApiPreference>>(); // by user, then by category and name
  readonly pictures = new Map<string, Picture>(); // by the user, team or emoji that it shows

  readonly teams = new Map<string, ApiTeam>();
  readonly teamMembers = new Links<ApiTeamMembership>(); // team, user
  readonly channels = new Map<string, ApiChannel>();
  readonly channelMembers = new Links<ApiChannelMembership>(); // channel, user
  readonly unreadByHand = new Links<true>(); // channel, user
  readonly categories = new Links<ApiCategory[]>(); // user, team
  readonly bookmarks = new Map<string, ApiChannelBookmark>();

  readonly posts = new PostsTable();
  readonly pendingPosts = new Map<string, string>(); // a post's id by the pending id that its sender gave it
  readonly mentions = new Map<string, ReadonlySet<string>>(); // users by post
  readonly reactions = new Map<string, ApiReaction[]>(); // by post
  readonly threadMembers = new Links<ThreadMember>(); // first post, user
  readonly files = new Map<string, StoredFile>();
  readonly emojis = new Map<string, ApiCustomEmoji>(); // by name

  readonly calls = new Map<string, VoiceCall>(); // by channel
  readonly callSwitches = new Map<string, boolean>(); // by channel: whether calls were allowed or forbidden there
  readonly callSettings = defaultCallSettings();

  readonly groups = new Map<string, ApiGroup>();
  readonly groupMembers = new Links<true>(); // group, user
  readonly groupTeams = new Links<true>(); // group, team
  readonly groupChannels = new Links<true>(); // group, channel

  readonly attributeFields: ApiProfileAttributeField[] = [];
  readonly attributeValues = new Map<string, ApiProfileAttributeValues>(); // by user
  readonly teamPolicies: ApiTeamRetentionPolicy[] = [];
  readonly channelPolicies: ApiChannelRetentionPolicy[] = [];
  terms?: ApiTermsOfService;

  readonly #random: Random;
  readonly #clock: () => number;
  #lastTime = 0;

  constructor({ random = Math.random, clock = Date.now }: { random?: Random; clock?: () => number } = {}) {
    this.#random = random;
    this.#clock = clock;
  }

  newId() {
    return randomId(this.#random);
  }

  /** In milliseconds since the epoch, never the same twice: it orders posts and changes. */
  now() {
    this.#lastTime = Math.max(this.#clock(), this.#lastTime + 1);
    return this.#lastTime;
  }
}
