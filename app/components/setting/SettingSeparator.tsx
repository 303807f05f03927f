/*
 * Draws a thin centred line over 91% of the width, or renders nothing. A group separator appears
 * on every platform and adds space below itself.
 */
import { Platform } from '@platform/react_native/platform';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  isGroupSeparator?: boolean;
  lineStyles?: StyleProp<ViewStyle>;
}

/** A line between settings or groups of settings. Between settings, only an iPhone has it. */
export function SettingSeparator({ isGroupSeparator = false, lineStyles }: Props) {
  const styles = getStyleSheet(useTheme());
  if (!isGroupSeparator && Platform.OS !== 'ios') return null;
  // `lineStyles` comes last, so a caller can override the colour, the width or the group's margin.
  return <View style={[styles.line, isGroupSeparator && styles.group, lineStyles]} />;
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  line: { alignSelf: 'center', backgroundColor: changeOpacity(centerChannelColor, 0.12), height: 1, width: '91%' },
  group: { marginBottom: 16 },
}));
