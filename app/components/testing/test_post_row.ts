// Creates a post's row without reading it from a database.

import { EMPTY_SCOPE } from '@/components/markdown/markdown_scope';
import type { PostRow, PostSettings } from '@/components/post/post_row';
import type { PostModel } from '@/database/models/post';
import type { UserModel } from '@/database/models/user';
import { newRecord } from '@/database/testing/test_database';

const TEST_POST_SETTINGS: PostSettings = {
  appsEnabled: true,
  isCRTEnabled: false,
  isPostAcknowledgementEnabled: true,
  isPostPriorityEnabled: true,
  isCustomStatusEnabled: true,
  enablePostIconOverride: true,
  enablePostUsernameOverride: true,
  hideGuestTags: false,
  canDownloadFiles: true,
  publicLinkEnabled: true,
  isMilitaryTime: false,
  teammateNameDisplay: 'username',
  mentionKeys: [],
  highlightKeys: [],
};

/**
 * Returns the row of a post in a public channel of team "t1", as the user "me" sees it. Use `newPost` to create the
 * post, which doesn't have to be stored.
 */
export function testPostRow(post: PostModel, values: Partial<PostRow> = {}): PostRow {
  const user = (id: string) => newRecord<UserModel>(post.database, 'User', { id, username: id, roles: 'system_user' });
  return {
    post,
    author: post.userId ? user(post.userId) : undefined,
    currentUser: user('me'),
    channelType: 'O',
    teamId: 't1',
    files: [],
    reactions: [],
    canAddReaction: true,
    canRemoveReaction: true,
    areReactionsDisabled: false,
    canDeleteOthers: false,
    canDelete: false,
    isPostAddChannelMember: false,
    isSaved: false,
    commentCount: 0,
    hasReplies: false,
    highlightReplyBar: false,
    isConsecutivePost: false,
    followsReply: false,
    isFirstReply: false,
    isLastReply: true,
    isLastPost: false,
    settings: TEST_POST_SETTINGS,
    showLinkPreviews: true,
    scope: { ...EMPTY_SCOPE, currentUserId: 'me' },
    ...values,
  };
}
