import type { ApiPost, ApiThreadParticipant } from '@/types/post';

export interface ApiThread {
  /** The id of the thread's first post. */
  id: string;
  reply_count: number;
  last_reply_at?: number;
  last_viewed_at?: number;
  participants?: ApiThreadParticipant[] | null;
  post?: ApiPost;
  is_following?: boolean;
  unread_replies?: number;
  unread_mentions?: number;
  delete_at?: number;
  /** Set by the app: the newest change of the thread that it received. */
  lastFetchedAt?: number;
}

export interface ApiThreads {
  total: number;
  total_unread_threads: number;
  total_unread_mentions: number;
  total_unread_urgent_mentions?: number;
  /** Null when only the totals were asked for. */
  threads: ApiThread[] | null;
}
