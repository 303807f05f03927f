/*
 * Draws the top row of the call screen: recording badge and duration on the left, the caller's
 * content in the centre, and the button that minimizes the call on the right. It keeps no state;
 * what it shows follows from `call` and `isHost`.
 */
import type { ReactNode } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, View } from 'react-native';
import { CallDuration } from '@/calls/components/CallDuration';
import { dimsOnPress } from '@/components/press_feedback';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { CallsBadge, CallsBadgeType } from './CallsBadge';
import { isRecording, isRecordingAhead, type ShownCall } from './shown_call';

interface Props {
  call: ShownCall;
  isHost: boolean;
  onCollapse: () => void;
  /** The centre of the header. */
  children: ReactNode;
}

const COLLAPSE = { id: t('mobile.calls_collapse'), defaultMessage: 'Minimize the call' };

export function CallHeader({ call, isHost, onCollapse, children }: Props) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  // Only the host sees that a recording is about to start, while the badge of a running one is for
  // everyone.
  const isWaiting = isHost && isRecordingAhead(call);
  // Both sides have the same width, which keeps `children` in the centre.
  const side = [styles.side, { minWidth: isWaiting || isRecording(call) ? 93 : 57 }];
  // In a row 360 wide, two sides of 57 and two gaps of 8 leave 230 for the centre, and with a
  // badge two sides of 93 leave 158. These are minimum widths, so wider contents on one side would
  // still push the centre away.
  return (
    <View style={styles.header}>
      <View style={[side, styles.left]}>
        {isWaiting && <CallsBadge type={CallsBadgeType.Waiting} />}
        {isRecording(call) && <CallsBadge type={CallsBadgeType.Rec} />}
        <CallDuration
          serverUrl={call.serverUrl}
          value={call.startTime}
          style={styles.duration}
          truncateWhenLong
          updateIntervalInSeconds={1}
        />
      </View>
      <View style={styles.center}>{children}</View>
      <View style={[side, styles.right]}>
        <Pressable
          role="button"
          aria-label={formatMessage(COLLAPSE)}
          onPress={onCollapse}
          style={dimsOnPress(styles.collapse)}
        >
          <GlimmarkIcon name="arrow-collapse" size={28} style={styles.glyph} />
        </Pressable>
      </View>
    </View>
  );
}

/**
 * Digits of equal width keep the duration from jittering each second. The button is larger than
 * its 28 wide glyph to be easier to hit.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ buttonColor }) => ({
  header: { alignItems: 'center', flexDirection: 'row', gap: 8, minHeight: 52 },
  side: { alignItems: 'center', flexDirection: 'row' },
  left: { gap: 8, paddingLeft: 12 },
  right: { justifyContent: 'flex-end' },
  center: { alignItems: 'center', flex: 1 },
  duration: { ...typography('Body', 100, 'SemiBold'), color: buttonColor, fontVariant: ['tabular-nums'] },
  collapse: { alignItems: 'center', height: 48, justifyContent: 'center', width: 52 },
  glyph: { color: changeOpacity(buttonColor, 0.56) },
}));
