import type { PostRow } from '@/components/post/post_row';
import { Tag } from '@/components/Tag';
import { BotTag } from '@/components/user/BotTag';
import { GuestTag } from '@/components/user/GuestTag';
import { t } from '@/i18n/messages';
import { fromAutoResponder, isFromWebhook } from '@/utils/post/post';

/** Draws the most important tag of a post's author, if there is any. */
export function HeaderTag({ row: { post, author, settings } }: { row: PostRow }) {
  if (isFromWebhook(post) || author?.isBot) return <BotTag testID="post_header.bot.tag" />;
  if (author?.isGuest && !settings.hideGuestTags) return <GuestTag testID="post_header.guest.tag" />;
  return fromAutoResponder(post) && <Tag id={t('post_info.auto_responder')} defaultMessage="Automatic Reply" />;
}
