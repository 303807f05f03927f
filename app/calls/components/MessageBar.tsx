/*
 * Draws a coloured bar with an icon, a text and a close button for one of several problems with a
 * call. `MessageBar` looks up everything that differs in `LOOKS` by its `type`; the caller decides
 * when the bar shows and, through `onDismiss`, what closing it does.
 */
import { Linking, Pressable, StyleSheet, View } from 'react-native';
import { NO_MICROPHONE } from '@/calls/utils/texts';
import { FormattedText } from '@/components/formatted/FormattedText';
import { dimsOnPress } from '@/components/press_feedback';
import { MessageBarType } from '@/constants/calls';
import { CALL_ERROR_BAR_HEIGHT } from '@/constants/view';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { BarCloseButton } from './BarCloseButton';
import { barStyles, ON_BAR } from './bar_styles';

interface Props {
  type: (typeof MessageBarType)[keyof typeof MessageBarType];
  onDismiss: () => void;
}

/** A bar about a problem with the call. The one about a forbidden microphone opens the settings in which to allow it. */
export function MessageBar({ type, onDismiss }: Props) {
  // There is no fallback: a new member of `MessageBarType` needs an entry in `LOOKS`.
  const { background, color, glyph, text } = LOOKS[type];
  const content = (
    <>
      <GlimmarkIcon color={color} name={glyph} size={20} />
      <FormattedText {...text} style={[styles.text, { color }]} />
    </>
  );
  // `background` is the name of a theme colour and not a colour itself, so it is looked up in the
  // current theme.
  return (
    <View role="alert" style={[barStyles.bar, styles.bar, { backgroundColor: useTheme()[background] }]}>
      {type === MessageBarType.Microphone ? (
        <Pressable onPress={() => Linking.openSettings()} role="button" style={dimsOnPress(barStyles.main)}>
          {content}
        </Pressable>
      ) : (
        <View style={barStyles.main}>{content}</View>
      )}
      <BarCloseButton color={color} onPress={onDismiss} />
    </View>
  );
}

/**
 * `as const` keeps the names as literal types, without which `background` couldn't index the
 * theme. `color` serves the icon, the text and the close button together.
 */
const LOOKS = {
  [MessageBarType.Microphone]: {
    background: 'dndIndicator',
    color: ON_BAR,
    glyph: 'microphone-off',
    text: {
      id: t('mobile.calls_mic_error'),
      defaultMessage: 'To participate, open Settings to grant Tavelune access to your microphone.',
    },
  },
  [MessageBarType.NoMicrophone]: {
    background: 'dndIndicator',
    color: ON_BAR,
    glyph: 'microphone-off',
    text: NO_MICROPHONE,
  },
  [MessageBarType.CallQuality]: {
    background: 'awayIndicator',
    color: '#1f2228',
    glyph: 'alert-outline',
    text: {
      id: t('mobile.calls_quality_warning'),
      defaultMessage: 'Call quality may be degraded due to unstable network conditions.',
    },
  },
} as const;

/**
 * The height is a minimum, so a long translation can wrap and make the bar taller.
 */
const styles = StyleSheet.create({
  bar: { minHeight: CALL_ERROR_BAR_HEIGHT },
  text: { ...typography('Body', 100, 'SemiBold'), flex: 1, paddingVertical: 6 },
});
