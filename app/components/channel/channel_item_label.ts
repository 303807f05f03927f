import type { IntlShape } from 'react-intl';
import { t } from '@/i18n/messages';
import { NOT_SENT } from '@/utils/alerts';

const STATES = {
  isPrivate: { id: t('channel_item.private'), defaultMessage: 'private channel' },
  isArchived: { id: t('channel_item.archived'), defaultMessage: 'archived' },
  isUnread: { id: t('channel_item.unread'), defaultMessage: 'unread' },
  hasUnsent: NOT_SENT,
  hasDraft: { id: t('channel_item.draft'), defaultMessage: 'draft' },
  isMuted: { id: t('channel_item.muted'), defaultMessage: 'muted' },
  hasCall: { id: t('channel_item.call'), defaultMessage: 'ongoing call' },
};
const MENTIONS = {
  id: t('channel_item.mentions'),
  defaultMessage: '{count, plural, one {# mention} other {# mentions}}',
};

interface Row extends Partial<Record<keyof typeof STATES, boolean>> {
  /** The group's number of members and the channel's name, handle and team, as far as they are shown. */
  texts: readonly (string | false | undefined)[];
  mentionsCount: number;
  /** The status of the other member of a direct message. */
  presence?: string | false;
}

/** Returns what a screen reader says for a channel's row, including what icons and colours show. */
export function getRowLabel({ formatMessage }: IntlShape, { texts, mentionsCount, presence, ...row }: Row): string {
  const states = Object.entries(STATES).filter(([state]) => row[state as keyof typeof STATES]);
  const mentions = mentionsCount > 0 && formatMessage(MENTIONS, { count: mentionsCount });
  return [...texts, mentions, presence, ...states.map(([, text]) => formatMessage(text))].filter(Boolean).join(', ');
}
