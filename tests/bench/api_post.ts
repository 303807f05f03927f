/*
 * Builds made-up posts that depend on nothing but their number, so equal numbers give equal rows.
 */
import type { ApiPost } from '@/types/post';

/**
 * Ids have 26 characters: 7 gives 25 of repeated `post`, then `7`. Authors recur after 50 posts.
 */
export const apiPost = (i: number): ApiPost => ({
  id: `${i}`.padStart(26, 'post'),
  create_at: 1_700_000_000_000 + i * 1000,
  update_at: 1_700_000_000_000 + i * 1000,
  edit_at: 0,
  delete_at: 0,
  is_pinned: false,
  user_id: `${i % 50}`.padStart(26, 'user'),
  channel_id: 'channelchannelchannelchan1',
  root_id: '',
  original_id: '',
  message: `Message ${i}: the quick brown fox jumps over the lazy dog. `.repeat(1 + (i % 3)),
  type: '',
  props: {},
  hashtags: '',
  pending_post_id: '',
  reply_count: 0,
  last_reply_at: 0,
  participants: null,
  metadata: { embeds: [], files: [], reactions: [], emojis: [] },
});
