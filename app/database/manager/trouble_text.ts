import type { IntlShape } from 'react-intl';
import { t } from '@/i18n/messages';
import { getFullErrorMessage, UNREACHABLE } from '@/utils/server/client_error';
import type { DatabaseTrouble } from './trouble';

/** Why a database can't be used, in words for the person. */
export const describeTrouble = ({ reason, error }: DatabaseTrouble, intl: IntlShape) =>
  reason === 'failed' ? getFullErrorMessage(error) : intl.formatMessage(reasons[reason]);

/** For an action that fails since a database can't be used. */
export const troubleError = ({ reason, error }: DatabaseTrouble) =>
  reason === 'failed' ? error : Object.assign(new Error(getFullErrorMessage(error)), { intl: reasons[reason] });

const reasons = {
  damaged: {
    id: t('mobile.start.damaged'),
    defaultMessage: 'Its data on this device is damaged.',
  },
  newer: {
    id: t('mobile.start.newer'),
    defaultMessage: 'A later version of the app has written its data. Update the app, then try again.',
  },
  refused: {
    id: t('mobile.start.refused'),
    defaultMessage:
      'The browser lets the app store nothing. The disk may be full, or this site may not store data. Your data is still there.',
  },
  missing: UNREACHABLE,
  delayed: UNREACHABLE,
  waiting: {
    id: t('mobile.start.waiting'),
    defaultMessage: 'That window hasn’t answered yet. If this takes long, close it.',
  },
  inCall: { id: t('mobile.calls_host_leave_title'), defaultMessage: 'Are you sure you want to leave this call?' },
  elsewhere: {
    id: t('mobile.start.elsewhere'),
    defaultMessage: 'The app is open in another window',
  },
};
