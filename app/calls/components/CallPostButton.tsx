/*
 * Draws one button with three states: outside the call, joining it and in it. Nothing is kept
 * locally: each render derives the state from the calls stores by comparing server and channel, so
 * the button follows a call that was joined or left elsewhere. A press leaves if the user is in
 * this call, and otherwise goes to the join flow or, at the limit, to an alert.
 */
import { useIntl } from 'react-intl';
import { ActivityIndicator, Pressable } from 'react-native';
import { showLimitRestrictedAlert } from '@/calls/utils/alerts';
import { isAt } from '@/calls/utils/records';
import { FormattedText } from '@/components/formatted/FormattedText';
import { dimsOnPress } from '@/components/press_feedback';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { useCurrentCall, useGlobalCallsState } from './use_call_stores';
import { useCallLimit } from './use_calls';
import { useLeaveCall } from './use_leave_call';

/**
 * The button that joins or leaves the call in the post of a running call. Other parts of a post's row must not
 * subscribe to anything, but this one may: a channel has at most one running call.
 */
export function CallPostButton({ channelId }: { channelId: string }) {
  const intl = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const serverUrl = useServerUrl();
  const place = { serverUrl, channelId };
  const isJoining = isAt(useGlobalCallsState().joining, place);
  // Joining wins over being in the call, so the two are never true together and "Leave" shows only
  // once joining is over.
  const isInCall = useCurrentCall((call) => isAt(call, place)) && !isJoining;
  const limit = useCallLimit(serverUrl, channelId);
  const leave = useLeaveCall();

  // The limit holds back newcomers only. Whoever is in the call or joining it keeps the normal
  // colors and can still leave.
  const isFull = limit.limitRestricted && !isInCall && !isJoining;
  async function join() {
    // A full call fades the button but doesn't disable it, so that a press can explain the limit.
    if (isFull) return showLimitRestrictedAlert(limit, intl);
    // Loads the join flow on the first press that needs it, not along with the posts. Later
    // presses get the loaded module.
    const { joinOfferedCall } = await import('@/calls/actions/join_flow');
    await joinOfferedCall(intl, place);
  }
  const ink = isFull ? styles.fadedInk : styles.ink;
  return (
    // The same button all the time, so that it keeps the focus and Enter pressed twice doesn't open the thread.
    <Pressable
      aria-disabled={isJoining}
      onPress={isInCall ? leave : join}
      role="button"
      style={dimsOnPress([styles.button, isInCall && styles.leave, isFull && styles.faded])}
    >
      {isJoining ? (
        <ActivityIndicator color={theme.buttonColor} size={16} />
      ) : (
        <GlimmarkIcon name={isInCall ? 'phone-hangup' : 'phone-in-talk'} size={18} style={ink} />
      )}
      <FormattedText {...(isJoining ? JOINING : isInCall ? LEAVE : JOIN)} style={[styles.label, ink]} />
    </Pressable>
  );
}

const JOIN = { id: t('mobile.calls_join'), defaultMessage: 'Join' };
const JOINING = { id: t('mobile.calls_joining'), defaultMessage: 'Joining...' };
const LEAVE = { id: t('mobile.calls_leave'), defaultMessage: 'Leave' };

/**
 * `leave` and `faded` replace the background of `button` because they come later in the style
 * array. They never compete, as a full call excludes being in it.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ buttonColor, centerChannelColor, dndIndicator, onlineIndicator }) => ({
  button: {
    alignItems: 'center',
    backgroundColor: onlineIndicator,
    borderRadius: 4,
    flexDirection: 'row',
    gap: 6,
    minHeight: 40,
    paddingHorizontal: 12,
  },
  leave: { backgroundColor: dndIndicator },
  faded: { backgroundColor: changeOpacity(centerChannelColor, 0.08) },
  label: typography('Body', 100, 'SemiBold'),
  ink: { color: buttonColor },
  fadedInk: { color: changeOpacity(centerChannelColor, 0.32) },
}));
