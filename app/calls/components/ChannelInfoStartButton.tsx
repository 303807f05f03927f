import { useEffect, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { showLimitRestrictedAlert } from '@/calls/utils/alerts';
import { Loading } from '@/components/Loading';
import { OPTIONS_HEIGHT, OptionBox } from '@/components/option/OptionBox';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { useChannelsWithCalls, useFromCurrentCall } from './use_call_stores';
import { useCallLimit } from './use_calls';
import { useLeaveCall } from './use_leave_call';
import { useTryCallsFunction } from './use_try_calls';

interface Props {
  channelId: string;
  /** Closes whatever holds the button. */
  dismissChannelInfo: () => void;
}

/** Starts, joins or leaves a channel's call. */
export function ChannelInfoStartButton({ channelId, dismissChannelInfo }: Props) {
  const intl = useIntl();
  const styles = getStyleSheet(useTheme());
  const serverUrl = useServerUrl();
  const hasCall = Boolean(useChannelsWithCalls(serverUrl)[channelId]);
  const isInCall = useFromCurrentCall((call) => call?.channelId === channelId);
  const limit = useCallLimit(serverUrl, channelId);
  const [progress, setProgress] = useState('');
  const dismiss = useWhileShown(dismissChannelInfo);
  const leave = useLeaveCall(dismiss);

  const [tryJoin, postfix] = useTryCallsFunction(async () => {
    if (limit.limitRestricted) {
      showLimitRestrictedAlert(limit, intl);
    } else {
      const { leaveAndJoinWithAlert } = await import('@/calls/actions/join_flow');
      setProgress(intl.formatMessage(hasCall ? JOINING : STARTING));
      await leaveAndJoinWithAlert(intl, serverUrl, { channelId }).finally(() => setProgress(''));
    }
    dismiss();
  });

  if (progress) {
    return <Loading containerStyle={styles.box} footerText={progress} footerTextStyles={styles.text} size="small" />;
  }
  return (
    <OptionBox
      destructiveIconName="phone-hangup"
      destructiveText={intl.formatMessage(LEAVE_CALL)}
      iconName={hasCall ? 'phone-in-talk' : 'phone'}
      isActive={hasCall}
      isDestructive={isInCall}
      // Hanging up must work while the server doesn't answer.
      onPress={isInCall ? leave : tryJoin}
      testID="channel_actions.join_start_call.action"
      text={intl.formatMessage(hasCall ? JOIN_CALL : START_CALL) + postfix}
    />
  );
}

/** A join takes a while. Who has closed the sheet meanwhile may have another one open, which must stay. */
function useWhileShown(action: () => void) {
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  return () => {
    if (isShown.current) action();
  };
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
    height: textSized(OPTIONS_HEIGHT),
    minWidth: textSized(60),
  },
  text: { ...typography('Body', 50, 'SemiBold'), color: buttonBg },
}));
