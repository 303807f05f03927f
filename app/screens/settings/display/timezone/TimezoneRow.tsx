/*
 * Draws one time zone as a radio row: it keeps no state of its own, shows a check mark while
 * `isSelected` is true, and hands its own `timezone` back to the parent when it is pressed, so the
 * parent decides what is selected.
 */
import { Pressable, Text } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  timezone: string;
  isSelected: boolean;
  onPressTimezone: (timezone: string) => void;
}

/**
 * The style passes this through textSized, so a list that computes row positions has to use
 * textSized(ROW_HEIGHT) and not the bare 48.
 */
export const ROW_HEIGHT = 48;

export function TimezoneRow({ timezone, isSelected, onPressTimezone }: Props) {
  const styles = getStyleSheet(useTheme());
  return (
    <Pressable
      role="radio"
      aria-checked={isSelected}
      onPress={() => onPressTimezone(timezone)}
      style={dimsOnPress(styles.row)}
    >
      <Text numberOfLines={2} style={styles.name}>
        {timezone}
      </Text>
      {isSelected && <GlimmarkIcon name="check" size={24} style={styles.check} />}
    </Pressable>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, linkColor }) => ({
  row: {
    alignItems: 'center',
    borderBottomColor: changeOpacity(centerChannelColor, 0.08),
    borderBottomWidth: 1,
    flexDirection: 'row',
    height: textSized(ROW_HEIGHT),
    marginHorizontal: 20,
  },
  name: { ...typography('Body', 200), color: centerChannelColor, flex: 1 },
  check: { color: linkColor },
}));
