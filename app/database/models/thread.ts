/*
 * Holds the state of a thread for the user: whether it is followed, its counts and its times. The
 * thread has the same id as the post that started it, while participants and team entries are
 * separate rows that carry `thread_id`.
 */
import { VL_TABLES } from '@/constants/database';
import { type Associations, belongsTo, hasMany } from '@/database/objects/model';
import { modelOf } from '@/database/objects/model_of';
import { ThreadSchema } from '@/database/schema/server';
import type { PostModel } from './post';
import type { ThreadInTeamModel } from './thread_in_team';
import type { ThreadParticipantModel } from './thread_participant';

const { POST, THREADS_IN_TEAM, THREAD_PARTICIPANT } = VL_TABLES.SERVER;

export class ThreadModel extends modelOf(ThreadSchema, {
  isFollowing: 'is_following',
  lastReplyAt: 'last_reply_at',
  lastViewedAt: 'last_viewed_at',
  replyCount: 'reply_count',
  unreadMentions: 'unread_mentions',
  unreadReplies: 'unread_replies',
  /** When the user last saw the replies on this device. */
  viewedAt: 'viewed_at',
  lastFetchedAt: 'last_fetched_at',
}) {
  /**
   * The post is found by the thread's own id, so a thread can't be stored under an id of its own
   * making.
   */
  static override associations: Associations = {
    [POST]: belongsTo('id'),
    [THREAD_PARTICIPANT]: hasMany('thread_id'),
    [THREADS_IN_TEAM]: hasMany('thread_id'),
  };

  get post() {
    return this.relation<PostModel>(POST, 'id');
  }

  get participants() {
    return this.children<ThreadParticipantModel>(THREAD_PARTICIPANT);
  }

  /**
   * Gives link rows, not teams. A thread may have several of them, one for each team that lists
   * it.
   */
  get threadsInTeam() {
    return this.children<ThreadInTeamModel>(THREADS_IN_TEAM);
  }
}
