import { VL_TABLES } from '@/constants/database';
import { type Associations, hasMany } from '@/database/objects/model';
import { json, modelOf } from '@/database/objects/model_of';
import { UserSchema } from '@/database/schema/server';
import type { ApiUserProps, UserNotifyProps, UserTimezone } from '@/types/user';
import { readTexts } from '@/utils/values';
import type { ChannelModel } from './channel';
import type { ChannelMembershipModel } from './channel_membership';
import { parsedAs } from './parsed_as';
import type { PostModel } from './post';
import type { PreferenceModel } from './preference';
import type { ReactionModel } from './reaction';
import type { TeamMembershipModel } from './team_membership';
import type { ThreadParticipantModel } from './thread_participant';

const {
  CHANNEL,
  CHANNEL_BOOKMARK,
  CHANNEL_MEMBERSHIP,
  GROUP_MEMBERSHIP,
  POST,
  PREFERENCE,
  REACTION,
  TEAM_MEMBERSHIP,
  THREAD_PARTICIPANT,
} = VL_TABLES.SERVER;

/** A word that highlights a message. Case matters only with `caseSensitive`. */
export interface MentionKey {
  key: string;
  caseSensitive?: boolean;
}

const CHANNEL_WIDE_KEYS = ['@channel', '@all', '@here'];

export class UserModel extends modelOf(UserSchema, {
  authService: 'auth_service',
  deleteAt: 'delete_at',
  email: 'email',
  firstName: 'first_name',
  isBot: 'is_bot',
  isGuest: 'is_guest',
  lastName: 'last_name',
  lastPictureUpdate: 'last_picture_update',
  locale: 'locale',
  nickname: 'nickname',
  notifyProps: json('notify_props', (value): UserNotifyProps | undefined => readTexts(value)),
  position: 'position',
  props: json('props', parsedAs<ApiUserProps>),
  /** The id of the server that the user belongs to, when it isn't this one. */
  remoteId: 'remote_id',
  roles: 'roles',
  status: 'status',
  timezone: json('timezone', parsedAs<UserTimezone>),
  updateAt: 'update_at',
  username: 'username',
  termsOfServiceId: 'terms_of_service_id',
  termsOfServiceCreateAt: 'terms_of_service_create_at',
}) {
  static override associations: Associations = {
    [CHANNEL]: hasMany('creator_id'),
    [CHANNEL_BOOKMARK]: hasMany('owner_id'),
    [CHANNEL_MEMBERSHIP]: hasMany('user_id'),
    [GROUP_MEMBERSHIP]: hasMany('user_id'),
    [POST]: hasMany('user_id'),
    [PREFERENCE]: hasMany('user_id'),
    [REACTION]: hasMany('user_id'),
    [TEAM_MEMBERSHIP]: hasMany('user_id'),
    [THREAD_PARTICIPANT]: hasMany('user_id'),
  };

  get channelsCreated() {
    return this.children<ChannelModel>(CHANNEL);
  }

  /** The user's channel memberships, not the channels themselves. */
  get channels() {
    return this.children<ChannelMembershipModel>(CHANNEL_MEMBERSHIP);
  }

  get posts() {
    return this.children<PostModel>(POST);
  }

  get preferences() {
    return this.children<PreferenceModel>(PREFERENCE);
  }

  get reactions() {
    return this.children<ReactionModel>(REACTION);
  }

  /** The user's team memberships, not the teams themselves. */
  get teams() {
    return this.children<TeamMembershipModel>(TEAM_MEMBERSHIP);
  }

  get threadParticipations() {
    return this.children<ThreadParticipantModel>(THREAD_PARTICIPANT);
  }

  /**
   * The words that mention the user. Those from `mention_keys` aren't trimmed: they may be empty or begin with a blank.
   */
  get mentionKeys(): MentionKey[] {
    if (!this.notifyProps) return [];
    const { mention_keys, first_name, channel } = this.notifyProps;
    const keys: MentionKey[] = mention_keys ? mention_keys.split(',').map((key) => ({ key })) : [];
    if (first_name === 'true' && this.firstName) keys.push({ key: this.firstName, caseSensitive: true });
    if (channel === 'true') keys.push(...CHANNEL_WIDE_KEYS.map((key) => ({ key })));
    const ownName = `@${this.username}`;
    return keys.some(({ key }) => key === ownName) ? keys : [...keys, { key: ownName }];
  }

  get userMentionKeys(): MentionKey[] {
    return this.mentionKeys.filter(({ key }) => !CHANNEL_WIDE_KEYS.includes(key));
  }

  /** The words that highlight a message without notifying the user. */
  get highlightKeys(): MentionKey[] {
    const keys = this.notifyProps?.highlight_keys?.split(',').map((key) => key.trim()) ?? [];
    return keys.filter(Boolean).map((key) => ({ key }));
  }

  /** Prepares the new status. Pass the record to a batch to write it. */
  prepareStatus(status: string): void {
    this.prepareUpdate((user) => {
      user.status = status;
    });
  }
}
