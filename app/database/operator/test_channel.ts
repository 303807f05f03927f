// Channels and memberships as a server sends them, for tests.

import type { ApiChannel, ApiChannelMembership } from '@/types/channel';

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
