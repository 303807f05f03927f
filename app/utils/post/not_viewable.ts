import { t } from '@/i18n/messages';

/** For a message that the server doesn't show: it is gone, or its channel is closed to the user. */
export const NOT_VIEWABLE = {
  title: { id: t('permalink.error.access.title'), defaultMessage: 'Message not viewable' },
  text: {
    id: t('permalink.error.access.text'),
    defaultMessage: 'The message you are trying to view is in a channel you don’t have access to or has been deleted.',
  },
};
