/** Texts that several screens of calls use. */
import { t } from '@/i18n/messages';

/**
 * The id picks the translation, and react-intl falls back to the default message where a locale
 * has none.
 */
export const HOST = { id: t('mobile.calls_host'), defaultMessage: 'host' };
export const YOU = { id: t('mobile.calls_you'), defaultMessage: '(you)' };
export const LOWER_HAND = { id: t('mobile.calls_lower_hand'), defaultMessage: 'Lower hand' };
export const PARTICIPANTS = { id: t('mobile.calls_participants'), defaultMessage: 'Participants' };
