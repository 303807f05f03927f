import type { IntlShape } from 'react-intl';
import { t } from '@/i18n/messages';

/** The labels of the file viewer's buttons. */
export const viewerLabels = ({ formatMessage }: IntlShape) => ({
  close: formatMessage({ id: t('channel_info.close'), defaultMessage: 'Close' }),
  save: formatMessage({ id: t('edit_post.save'), defaultMessage: 'Save' }),
});
