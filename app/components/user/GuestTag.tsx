/*
 * Draws a `Tag` whose translated guest text no caller can replace.
 */
import { Tag, type TagProps } from '@/components/Tag';
import { t } from '@/i18n/messages';

export const GuestTag = (props: Partial<TagProps>) => (
  <Tag {...props} id={t('post_info.guest')} defaultMessage="Guest" />
);
