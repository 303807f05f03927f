import type { ReactNode } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import { FloatingCallContainer } from '@/calls/views';
import { dimsOnPress } from '@/components/press_feedback';
import { Screens } from '@/constants';
import { useIsTablet, useSafeAreaInsets } from '@/hooks/device';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity, quietText } from '@/utils/theme/color';

interface Props {
  channelName: string;
  isThread: boolean;
  hasDivider: boolean;
  onClose: () => void;
  children: ReactNode;
}

const HEADER_HEIGHT = 56;

export function PermalinkCard({ channelName, isThread, hasDivider, onClose, children }: Props) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const { formatMessage } = useIntl();
  const { top, bottom, left, right } = useSafeAreaInsets();
  const gap = useIsTablet() ? 60 : 20;
  const room = { paddingBottom: bottom + gap, paddingLeft: left, paddingRight: right, paddingTop: top + gap };
  return (
    <View nativeID={SecurityManagerSingleton.getShieldScreenId(Screens.PERMALINK)} style={[styles.frame, room]}>
      <View style={styles.card} testID="permalink.screen">
        <View style={styles.header}>
          <Pressable
            role="button"
            accessibilityLabel={formatMessage(CLOSE)}
            onPress={onClose}
            style={dimsOnPress(styles.close)}
          >
            <GlimmarkIcon name="close" size={24} color={theme.centerChannelColor} />
          </Pressable>
          <View style={styles.titles}>
            {(isThread || channelName) && (
              <Text role="heading" numberOfLines={1} style={styles.title}>
                {isThread ? formatMessage(THREAD) : channelName}
              </Text>
            )}
            {isThread && (
              <Text numberOfLines={1} style={styles.subtitle}>
                {formatMessage(THREAD_IN, { channelName })}
              </Text>
            )}
          </View>
        </View>
        {hasDivider && <View style={styles.divider} />}
        <FloatingCallContainer />
        {children}
      </View>
    </View>
  );
}

/** For the buttons at the card's lower end. */
export function CardFooter({ children }: { children: ReactNode }) {
  return <View style={getStyleSheet(useTheme()).footer}>{children}</View>;
}

const CLOSE = { id: t('channel_info.close'), defaultMessage: 'Close' };
const THREAD = { id: t('thread.header.thread'), defaultMessage: 'Thread' };
const THREAD_IN = { id: t('thread.header.thread_in'), defaultMessage: 'in {channelName}' };

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => {
  const line = changeOpacity(centerChannelColor, 0.16);
  return {
    frame: { alignItems: 'center', flex: 1 },
    card: {
      backgroundColor: centerChannelBg,
      borderColor: line,
      borderRadius: 12,
      borderWidth: 1,
      flex: 1,
      maxWidth: 680,
      overflow: 'hidden',
      width: '100%',
    },
    header: { alignItems: 'center', flexDirection: 'row', paddingRight: HEADER_HEIGHT },
    close: { alignItems: 'center', height: HEADER_HEIGHT, justifyContent: 'center', width: HEADER_HEIGHT },
    titles: { flex: 1 },
    title: { ...typography('Heading', 300, 'SemiBold'), color: centerChannelColor, textAlign: 'center' },
    subtitle: { ...typography('Body', 75), color: quietText(centerChannelColor), textAlign: 'center' },
    divider: { backgroundColor: line, height: 1 },
    footer: { borderTopColor: line, borderTopWidth: 1, gap: 8, marginTop: 'auto', padding: 20 },
  };
});
