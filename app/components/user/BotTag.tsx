import { Tag, type TagProps } from '@/components/Tag';
import { t } from '@/i18n/messages';

export const BotTag = (props: Partial<TagProps>) => <Tag {...props} id={t('post_info.bot')} defaultMessage="Bot" />;
