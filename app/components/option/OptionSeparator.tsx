import { View } from 'react-native';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

/** A line between groups of options. It hides while no option follows. */
export const OptionSeparator = () => <View dataSet={{ separator: '' }} style={getStyleSheet(useTheme()).line} />;

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  line: { backgroundColor: changeOpacity(centerChannelColor, 0.08), height: 1, marginVertical: 8 },
}));
