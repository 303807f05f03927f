import type { StyleProp, TextStyle } from 'react-native';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';

interface Props {
  style?: StyleProp<TextStyle>;
  testID?: string;
}

/** The mark of a conversation in which a message couldn't be sent. Its row names it for screen readers. */
export function UnsentIcon({ style, testID }: Props) {
  const styles = getStyleSheet(useTheme());
  return <GlimmarkIcon name="exclamation-thick" size={14} style={[styles.icon, style]} testID={testID} />;
}

const SIZE = 20;

/** As high and wide as a channel's icon. On its own ground the sign is seen on a sidebar of any colour. */
const getStyleSheet = makeStyleSheetFromTheme(({ buttonColor, errorTextColor }) => ({
  icon: {
    backgroundColor: errorTextColor,
    borderRadius: SIZE / 2,
    color: buttonColor,
    height: SIZE,
    lineHeight: `${SIZE}px`, // a number would grow with the text size
    marginHorizontal: 2,
    textAlign: 'center',
    width: SIZE,
  },
}));
