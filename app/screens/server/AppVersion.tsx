import { buildNumber, version } from '@platform/device/app_version';
import { type StyleProp, StyleSheet, type TextStyle, View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { useKeyboardHeight } from '@/hooks/keyboard';
import { t } from '@/i18n/messages';

interface Props {
  /** Whether the version is in the lower left corner of the screen, and hidden while the keyboard is open. */
  isWrapped?: boolean;
  textStyle?: StyleProp<TextStyle>;
}

export function AppVersion({ isWrapped = true, textStyle }: Props) {
  const text = (
    <FormattedText
      id={t('mobile.about.appVersion')}
      defaultMessage="App Version: {version} (Build {number})"
      values={{ version, number: buildNumber }}
      style={[styles.text, textStyle]}
    />
  );
  return isWrapped ? <Corner>{text}</Corner> : text;
}

function Corner({ children }: { children: React.ReactNode }) {
  const isTyping = useKeyboardHeight() > 0;
  return <View style={[styles.corner, isTyping && styles.hidden]}>{children}</View>;
}

const styles = StyleSheet.create({
  text: { fontFamily: 'OpenSans', fontSize: 12 },
  corner: {
    bottom: 12,
    left: 20,
    pointerEvents: 'none',
    position: 'absolute',
    transitionDuration: '250ms',
    transitionProperty: 'opacity',
  },
  hidden: { opacity: 0 },
});
