/**
 * Records that one user put one emoji on one post, and when.
 */
export interface ApiReaction {
  user_id: string;
  post_id: string;
  emoji_name: string;
  create_at: number;
}
