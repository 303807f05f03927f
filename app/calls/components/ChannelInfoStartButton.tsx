/*
 * Draws the option that starts, joins or leaves a channel's call, and a spinner while joining is
 * under way. A press runs `join`, which stores an `AbortController` in `pending` and hands its
 * signal to `tryJoin`; that loads the join code on demand, checks the limit and joins. The effect
 * ties the same controller to the screen: once the sheet is no longer on top, the signal aborts.
 * Leaving skips all this and goes straight to `leave`.
 */
import { navigationView } from '@platform/navigation/navigation';
import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { useIntl } from 'react-intl';
import { showLimitRestrictedAlert } from '@/calls/utils/alerts';
import { isAt } from '@/calls/utils/records';
import { Loading } from '@/components/Loading';
import { OPTIONS_HEIGHT, OptionBox } from '@/components/option/OptionBox';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { useChannelsWithCalls, useCurrentCall } from './use_call_stores';
import { useCallLimit } from './use_calls';
import { useLeaveCall } from './use_leave_call';
import { useTryCallsFunction } from './use_try_calls';

interface Props {
  channelId: string;
  /** Closes the sheet or screen that holds the button. */
  dismissChannelInfo: () => void;
}

/** The button that starts, joins or leaves the channel's call. */
export function ChannelInfoStartButton({ channelId, dismissChannelInfo }: Props) {
  const intl = useIntl();
  const styles = getStyleSheet(useTheme());
  const serverUrl = useServerUrl();
  const hasCall = Boolean(useChannelsWithCalls(serverUrl)[channelId]);
  const isInCall = useCurrentCall((call) => isAt(call, { serverUrl, channelId }));
  const limit = useCallLimit(serverUrl, channelId);
  // The text is fixed at the press. Starting a call can make `hasCall` true before `tryJoin` is
  // done, and a text chosen at render would then jump from "Starting..." to "Joining...".
  const [pending, setPending] = useState<{ text: string; controller: AbortController }>();
  const isInFront = useIsInFront();
  // Asks at the moment of closing, not at render, because joining and leaving end some time after
  // the press. If another screen has come to the front by then, nothing is closed.
  const dismiss = () => {
    if (isInFront()) dismissChannelInfo();
  };
  const leave = useLeaveCall(dismiss);

  const [tryJoin, postfix] = useTryCallsFunction(async (givenUp: AbortSignal) => {
    const { leaveAndJoinWithAlert } = await import('@/calls/actions/join_flow');
    // The import takes time, and the sheet may have been left meanwhile. Then there is no alert,
    // no joining and no closing.
    if (givenUp.aborted) return;
    if (limit.limitRestricted) showLimitRestrictedAlert(limit, intl);
    else await leaveAndJoinWithAlert(intl, { serverUrl, channelId, givenUp });
    dismiss();
  });

  // Whoever leaves the sheet before the call has started has given up, and must not be heard in it.
  const isOnTop = useSyncExternalStore(navigationView.watch, isInFront);
  // The cleanup aborts when the sheet loses the front, when it unmounts and when `pending`
  // changes. The abort caused by clearing `pending` comes after `tryJoin` has settled.
  useEffect(() => {
    if (pending && isOnTop) return () => pending.controller.abort();
  }, [pending, isOnTop]);

  async function join() {
    const controller = new AbortController();
    setPending({ text: intl.formatMessage(hasCall ? JOINING : STARTING), controller });
    // `finally` brings the button back after success, giving up and failure alike; a rejection
    // still reaches the caller.
    await tryJoin(controller.signal).finally(() => setPending(undefined));
  }

  if (pending) {
    const { text } = pending;
    return <Loading containerStyle={styles.box} footerText={text} footerTextStyles={styles.text} size="small" />;
  }
  return (
    <OptionBox
      destructiveIconName="phone-hangup"
      destructiveText={intl.formatMessage(LEAVE_CALL)}
      iconName={hasCall ? 'phone-in-talk' : 'phone'}
      isActive={hasCall}
      isDestructive={isInCall}
      // `leave` isn't wrapped in `useTryCallsFunction`, so that hanging up works while the server doesn't answer.
      onPress={isInCall ? leave : join}
      testID="channel_actions.join_start_call.action"
      text={intl.formatMessage(hasCall ? JOIN_CALL : START_CALL) + postfix}
    />
  );
}

const START_CALL = { id: t('mobile.calls_start_call'), defaultMessage: 'Start Call' };
const JOIN_CALL = { id: t('mobile.calls_join_call'), defaultMessage: 'Join call' };
const LEAVE_CALL = { id: t('mobile.calls_leave_call'), defaultMessage: 'Leave call' };
const STARTING = { id: t('mobile.calls_starting'), defaultMessage: 'Starting...' };
const JOINING = { id: t('mobile.calls_joining'), defaultMessage: 'Joining...' };

const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg }) => ({
  box: {
    alignItems: 'center',
    backgroundColor: changeOpacity(buttonBg, 0.08),
    borderRadius: 4,
    flex: 1,
    gap: 4,
    justifyContent: 'center',
    minHeight: textSized(OPTIONS_HEIGHT),
    minWidth: textSized(60),
  },
  text: { ...typography('Body', 50, 'SemiBold'), color: buttonBg, hyphens: 'auto', textAlign: 'center' },
}));
