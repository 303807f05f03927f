import { Pressable, Text } from 'react-native';
import { ScopedEmoji } from '@/components/markdown/ScopedEmoji';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import type { Theme } from '@/constants/preferences';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useKept } from '@/hooks/use_store';
import { keyedStore } from '@/state/store';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { shorten } from '@/utils/text/characters';
import { blendColors, changeOpacity, isDark } from '@/utils/theme/color';
import { cutLabel } from './label_pieces';
import { useControlKey } from './use_control_key';

interface Props {
  control: string;
  label: string;
  /** The colour of label and border, as "#rrggbb". The label gets a shade that can be read. */
  color?: string;
  disabled?: boolean;
  /** Isn't called again until its promise has settled. */
  onPress: () => Promise<unknown>;
}

/** Of a longer label the rest is left out: a card may have hundreds of buttons, each full of emoji. */
const MAX_LABEL = 250;

/** What it costs to draw a card's button or menu, see `MAX_COST`. */
export const costOfControl = ({ name = '', label = name }: { name?: string; label?: string }): number =>
  10 + Math.min(label.length, MAX_LABEL) / 5;

const busyButtons = keyedStore(false);

export function CardButton({ control, label, color, disabled = false, onPress }: Props) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const [isBusy, setBusy] = useKept(busyButtons, useControlKey(control));
  const press = usePreventDoubleTap(() => {
    if (isBusy) return;
    setBusy(true);
    void onPress().finally(() => setBusy(false));
  });
  const border = color ? { borderColor: changeOpacity(color, 0.25) } : undefined;
  const textStyle = color ? [styles.label, { color: readable(color, theme) }] : styles.label;
  return (
    <Pressable
      role="button"
      aria-busy={isBusy}
      aria-label={label}
      disabled={disabled}
      onPress={press}
      style={dimsOnPress([styles.button, border, disabled && styles.disabled, isBusy && styles.busy])}
    >
      <TouchMargin size={4} />
      <Text style={textStyle}>
        {cutLabel(label.length > MAX_LABEL ? shorten(label, MAX_LABEL) : label).map(({ literal, emojiName }, at) =>
          // biome-ignore lint/suspicious/noArrayIndexKey: pieces have no ids.
          emojiName ? <ScopedEmoji key={at} emojiName={emojiName} literal={literal} textStyle={textStyle} /> : literal,
        )}
      </Text>
    </Pressable>
  );
}

/** A colour that is as dark or as light as the background is mixed with that of texts. */
const readable = (color: string, { centerChannelBg, centerChannelColor }: Theme) =>
  isDark(color) === isDark(centerChannelBg) ? blendColors(color, centerChannelColor, { ratio: 0.5 }) : color;

const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, centerChannelColor }) => ({
  button: {
    borderColor: changeOpacity(centerChannelColor, 0.25),
    borderRadius: 4,
    borderWidth: 2,
    justifyContent: 'center',
    maxWidth: '100%',
    minHeight: 36,
    paddingHorizontal: 12,
    paddingVertical: 4,
  },
  disabled: { backgroundColor: changeOpacity(buttonBg, 0.3), opacity: 0.5 },
  busy: { opacity: 0.5 },
  label: { ...typography('Body', 100, 'SemiBold'), color: centerChannelColor, fontSize: 15, textAlign: 'center' },
}));
