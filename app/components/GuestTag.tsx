/*
 * Spreads the props first, so callers can't replace the tag's text.
 */
import { t } from '@/i18n/messages';
import { Tag, type TagProps } from './Tag';

export const GuestTag = (props: Partial<TagProps>) => (
  <Tag {...props} id={t('post_info.guest')} defaultMessage="Guest" />
);
