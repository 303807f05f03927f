/*
 * Renders a `Tag` whose id and default text callers can't override.
 */
import { t } from '@/i18n/messages';
import { Tag, type TagProps } from './Tag';

export const BotTag = (props: Partial<TagProps>) => <Tag {...props} id={t('post_info.bot')} defaultMessage="Bot" />;
