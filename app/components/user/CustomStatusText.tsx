import { type StyleProp, Text, type TextProps, type TextStyle } from 'react-native';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

interface Props extends Pick<TextProps, 'ellipsizeMode' | 'numberOfLines' | 'testID'> {
  text: string;
  textStyle?: StyleProp<TextStyle>;
}

export function CustomStatusText({ text, textStyle, ...props }: Props) {
  const color = changeOpacity(useTheme().centerChannelColor, 0.5);
  return (
    <Text {...props} style={[{ ...typography('Body', 200), color, fontSize: 17 }, textStyle]}>
      {text}
    </Text>
  );
}
