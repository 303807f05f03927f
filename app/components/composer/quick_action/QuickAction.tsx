/*
 * The common look of the buttons below the text: an icon that dims when pressed and is paler when
 * disabled. With no visible text, the translated `label` is what a screen reader says.
 */
import { type MessageDescriptor, useIntl } from 'react-intl';
import { Pressable } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import type { GlyphName } from '@/constants/glyphs';
import { ICON_SIZE } from '@/constants/post_draft';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  glyph: GlyphName;
  label: MessageDescriptor;
  disabled?: boolean;
  /**
   * Is called without the press event, so a handler can't mistake that for an argument of its own.
   */
  onPress: () => void;
  /**
   * Gets the ending ".disabled" while the button is disabled, so tests can tell the two states
   * apart by id.
   */
  testID?: string;
}

/**
 * The height, and the greatest width: in a row 300 wide without gaps, five buttons grow to 44 each
 * and leave 80 free.
 */
export const QUICK_ACTION_SIZE = 44;

export function QuickAction({ glyph, label, disabled = false, onPress, testID }: Props) {
  const styles = getStyleSheet(useTheme());
  return (
    <Pressable
      role="button"
      aria-label={useIntl().formatMessage(label)}
      disabled={disabled}
      onPress={() => onPress()}
      style={dimsOnPress(styles.button)}
      testID={testID && disabled ? `${testID}.disabled` : testID}
    >
      <GlimmarkIcon name={glyph} size={ICON_SIZE} style={disabled ? styles.disabledGlyph : styles.glyph} />
    </Pressable>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  button: {
    alignItems: 'center',
    // On a narrow or zoomed page they move together, up to their icons, and then into a second row.
    flexBasis: ICON_SIZE,
    flexGrow: 1,
    height: QUICK_ACTION_SIZE,
    justifyContent: 'center',
    maxWidth: QUICK_ACTION_SIZE,
  },
  glyph: { color: changeOpacity(centerChannelColor, 0.64) },
  disabledGlyph: { color: changeOpacity(centerChannelColor, 0.16) },
}));
