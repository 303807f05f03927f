import { EmptyNotice } from '@/components/EmptyNotice';
import { t } from '@/i18n/messages';
import { EmptyIllustration } from './EmptyIllustration';

const TITLE = { id: t('pinned_messages.empty.title'), defaultMessage: 'No pinned messages yet' };
const TEXT = {
  id: t('pinned_messages.empty.paragraph'),
  defaultMessage:
    'To pin important messages, long-press on a message and choose Pin To Channel. Pinned messages will be visible to everyone in this channel.',
};

export const NoPinnedMessages = () => <EmptyNotice drawing={<EmptyIllustration />} title={TITLE} text={TEXT} />;
