/*
 * Renders the microphone switch of a call in one of two shapes that share the same glyph, label,
 * press handler and disabled flag. In landscape they go to `RoundButton`, in portrait to a
 * `Pressable` laid out here. No mute state is kept: `isMuted` comes in from outside, picks glyph,
 * label and colour, and is given to `useMuteSwitch`, whose result handles the press.
 */
import { Pressable } from 'react-native';
import { UnavailableIconWrapper } from '@/calls/components/UnavailableIconWrapper';
import { useMuteSwitch } from '@/calls/components/use_mute_switch';
import { FormattedText } from '@/components/formatted/FormattedText';
import { dimsOnPress } from '@/components/press_feedback';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { RoundButton } from './RoundButton';

interface Props {
  isMuted: boolean;
  hasMicrophone: boolean;
  isLandscape: boolean;
}

const MUTE = { id: t('mobile.calls_mute'), defaultMessage: 'Mute' };
const UNMUTE = { id: t('mobile.calls_unmute'), defaultMessage: 'Unmute' };

/** In portrait this is a wide button, and in landscape a round one like the others. */
export function MuteButton({ isMuted, hasMicrophone, isLandscape }: Props) {
  const styles = getStyleSheet(useTheme());
  // The label names what a tap will do, the glyph shows the present state: when muted, "Unmute"
  // stands beside `microphone-off`.
  const label = isMuted ? UNMUTE : MUTE;
  const onPress = useMuteSwitch(isMuted);
  const glyph = (
    <UnavailableIconWrapper
      name={isMuted ? 'microphone-off' : 'microphone'}
      size={isLandscape ? 28 : 32}
      style={styles.glyph}
      unavailable={!hasMicrophone}
    />
  );
  const disabled = !hasMicrophone;
  if (isLandscape) {
    // `isOn` is left out, so `RoundButton` sets no pressed state and the label alone tells what a
    // tap does. An `isOn` of true would also paint its own background over `fill`.
    return <RoundButton {...{ glyph, label, onPress, isLandscape, disabled }} fill={isMuted ? 'grey' : 'green'} />;
  }
  return (
    <Pressable
      role="button"
      disabled={disabled}
      onPress={onPress}
      style={dimsOnPress([styles.button, !isMuted && styles.live])}
    >
      {glyph}
      <FormattedText {...label} style={[styles.label, disabled && styles.unavailable]} />
    </Pressable>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ buttonColor, onlineIndicator }) => ({
  button: {
    alignItems: 'center',
    backgroundColor: changeOpacity(buttonColor, 0.12),
    borderRadius: 20,
    gap: 4,
    marginHorizontal: 16,
    marginTop: 16,
    paddingVertical: 16,
  },
  live: { backgroundColor: onlineIndicator },
  glyph: { color: buttonColor },
  label: { ...typography('Body', 100, 'SemiBold'), color: buttonColor },
  unavailable: { color: changeOpacity(buttonColor, 0.32) },
}));
