import { View } from 'react-native';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

export interface RadioItemProps {
  selected: boolean;
  /** Whether to draw a check mark instead of a dot. */
  checkedBody?: boolean;
  testID?: string;
}

/** Draws a radio button. It can't be pressed itself, but the row that contains it can. */
export function RadioItem({ selected, checkedBody = false, testID }: RadioItemProps) {
  const styles = getStyleSheet(useTheme());
  return (
    <View style={[styles.ring, selected && styles.selected, selected && checkedBody && styles.checked]} testID={testID}>
      {selected &&
        (checkedBody ? <GlimmarkIcon name="check" size={16} style={styles.check} /> : <View style={styles.dot} />)}
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme((theme) => ({
  ring: {
    alignItems: 'center',
    borderColor: changeOpacity(theme.centerChannelColor, 0.56),
    borderRadius: 12,
    borderWidth: 2,
    height: 24,
    justifyContent: 'center',
    marginRight: 16,
    width: 24,
  },
  selected: { borderColor: theme.buttonBg },
  checked: { backgroundColor: theme.buttonBg },
  dot: { backgroundColor: theme.buttonBg, borderRadius: 6, height: 12, width: 12 },
  check: { color: theme.buttonColor },
}));
