import { Text } from 'react-native';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';

export const Caption = ({ text }: { text: string }) => <Text style={getStyleSheet(useTheme()).caption}>{text}</Text>;

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => ({
  caption: {
    ...typography('Body', 25),
    alignSelf: 'flex-start',
    backgroundColor: centerChannelBg, // keeps the text readable on the sidebar's colour too
    color: centerChannelColor,
    marginVertical: 4,
  },
}));
