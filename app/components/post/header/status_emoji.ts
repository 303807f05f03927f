import type { PostModel } from '@/database/models/post';
import type { UserModel } from '@/database/models/user';
import { isFromWebhook, isSystemMessage } from '@/utils/post/post';
import { getUserCustomStatus, isCustomStatusExpired } from '@/utils/user/user';
import { ensureString } from '@/utils/values';

/** The emoji of the author's custom status, for a post that a person wrote by hand; else "". */
export function statusEmojiOf(post: PostModel, author?: UserModel): string {
  if (!author || author.isBot || isSystemMessage(post) || isFromWebhook(post)) return '';
  return isCustomStatusExpired(author) ? '' : ensureString(getUserCustomStatus(author)?.emoji);
}
