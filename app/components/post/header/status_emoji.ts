import type { PostModel } from '@/database/models/post';
import type { UserModel } from '@/database/models/user';
import { isFromWebhook, isSystemMessage } from '@/utils/post/post';
import { getLiveCustomStatus } from '@/utils/user/user';
import { ensureString } from '@/utils/values';

/** Returns the emoji of the author's custom status, or "" if the author isn't a person or has none. */
export function statusEmojiOf(post: PostModel, author?: UserModel): string {
  if (!author || author.isBot || isSystemMessage(post) || isFromWebhook(post)) return '';
  return ensureString(getLiveCustomStatus(author)?.emoji);
}
