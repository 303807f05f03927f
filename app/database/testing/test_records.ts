// Records as a server sends them.

import type { ApiChannel, ApiChannelMembership } from '@/types/channel';

import type { ApiTeam, ApiTeamMembership } from '@/types/team';

import type { ApiUser } from '@/types/user';

/**
 * The given values are spread last, so they replace any default, even with an explicit undefined.
 * Name and display name repeat the id: apiChannel('c1') is an open channel "c1" in team "t1".
 */
export const apiChannel = (id: string, values: Partial<ApiChannel> = {}): ApiChannel => ({
  id,
  create_at: 1,
  update_at: 1,
  delete_at: 0,
  team_id: 't1',
  type: 'O',
  display_name: id,
  name: id,
  header: '',
  purpose: '',
  last_post_at: 0,
  total_msg_count: 0,
  creator_id: 'u1',
  ...values,
});

/**
 * The member defaults to "me", so a test about somebody else's membership has to pass user_id.
 */
export const apiMember = (channel_id: string, values: Partial<ApiChannelMembership> = {}): ApiChannelMembership => ({
  channel_id,
  user_id: 'me',
  roles: 'channel_user',
  last_viewed_at: 0,
  msg_count: 0,
  mention_count: 0,
  notify_props: { mark_unread: 'all' },
  ...values,
});

export const apiTeam = (id: string, values: Partial<ApiTeam> = {}): ApiTeam => ({
  id,
  create_at: 1,
  update_at: 1,
  delete_at: 0,
  display_name: id,
  name: id,
  description: '',
  type: 'O',
  allowed_domains: '',
  invite_id: '',
  allow_open_invite: false,
  ...values,
});

/**
 * As with channel members, the user is "me" unless the values say otherwise.
 */
export const apiTeamMember = (team_id: string, values: Partial<ApiTeamMembership> = {}): ApiTeamMembership => ({
  team_id,
  user_id: 'me',
  roles: 'team_user',
  delete_at: 0,
  ...values,
});

/**
 * Username and e-mail address derive from the id, so users with different ids don't clash. A
 * delete_at above 0 makes the account a deactivated one.
 */
export const apiUser = (id: string, values: Partial<ApiUser> = {}): ApiUser => ({
  id,
  update_at: 1,
  delete_at: 0,
  username: id,
  auth_service: '',
  email: `${id}@example.com`,
  nickname: '',
  first_name: '',
  last_name: '',
  position: '',
  roles: 'system_user',
  locale: 'en',
  ...values,
});
