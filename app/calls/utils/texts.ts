/** Texts that several parts of calls use. */
import { t } from '@/i18n/messages';

/**
 * These are message descriptors, not finished texts: a caller passes one to `formatMessage`, which
 * looks up the id in the user's language. They can therefore be constants that are shared before a
 * locale is known.
 */
export const CALL = { id: t('mobile.calls_call_screen'), defaultMessage: 'Call' };
export const END_CALL = { id: t('mobile.calls_end_call_title'), defaultMessage: 'End call' };
export const RECORD = { id: t('mobile.calls_record'), defaultMessage: 'Record' };
export const STOP_RECORDING = { id: t('mobile.calls_stop_recording'), defaultMessage: 'Stop Recording' };
export const HOST = { id: t('mobile.calls_host'), defaultMessage: 'host' };
/**
 * The brackets belong to the text. `getHandsRaisedNames` uses another id, with "You", so changing
 * one leaves the other as it is.
 */
export const YOU = { id: t('mobile.calls_you'), defaultMessage: '(you)' };
export const LOWER_HAND = { id: t('mobile.calls_lower_hand'), defaultMessage: 'Lower hand' };
export const PARTICIPANTS = { id: t('mobile.calls_participants'), defaultMessage: 'Participants' };

export const NO_MICROPHONE = {
  id: t('mobile.calls_no_microphone'),
  defaultMessage: 'No microphone was found. You can still listen.',
};

/** What screen readers say for the marks of a participant. */
export const HAND_RAISED = { id: t('mobile.calls_state.hand_raised'), defaultMessage: 'Hand raised' };
export const SHARING = { id: t('mobile.calls_state.sharing'), defaultMessage: 'Sharing the screen' };
export const SPEAKING = { id: t('mobile.calls_state.speaking'), defaultMessage: 'Speaking' };
export const MUTED = { id: t('mobile.calls_state.muted'), defaultMessage: 'Muted' };
/**
 * Describes the microphone, not the voice: someone can be unmuted without speaking, which is why
 * `SPEAKING` is separate.
 */
export const UNMUTED = { id: t('mobile.calls_state.unmuted'), defaultMessage: 'Microphone on' };
