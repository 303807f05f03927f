/** What a batch of posts is an answer to. `handlePosts` chooses from it how the stored ranges of posts change. */
export const POSTS = {
  RECEIVED_IN_CHANNEL: 'RECEIVED_IN_CHANNEL',
  RECEIVED_IN_THREAD: 'RECEIVED_IN_THREAD',
  RECEIVED_SINCE: 'RECEIVED_SINCE',
  RECEIVED_BEFORE: 'RECEIVED_BEFORE',
  RECEIVED_AROUND: 'RECEIVED_AROUND',
  RECEIVED_NEW: 'RECEIVED_NEW',
  RECEIVED_POST_THREAD: 'RECEIVED_POST_THREAD',
} as const;

export const ActionType = { POSTS } as const;
