/*
 * Renders a translated text in a small rounded box. Box and text are each styled in three layers:
 * the base, the header colours if `inTitle` is set, and the caller's style, which wins.
 */
import { type StyleProp, type TextStyle, View, type ViewStyle } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

export interface TagProps {
  id: string;
  defaultMessage: string;
  show?: boolean;
  /** Whether to use colours that fit a header. */
  inTitle?: boolean;
  style?: StyleProp<ViewStyle>;
  textStyle?: StyleProp<TextStyle>;
  /**
   * Goes to the text, not to the box around it.
   */
  testID?: string;
}

/** A small label beside a name. */
export function Tag({ id, defaultMessage, show = true, inTitle, style, textStyle, testID }: TagProps) {
  const styles = getStyleSheet(useTheme());
  // This return must stay below the hooks, since React needs the same hooks to run on each render,
  // shown or not.
  if (!show) return null;
  return (
    <View style={[styles.box, inTitle && styles.boxInTitle, style]}>
      <FormattedText
        id={id}
        defaultMessage={defaultMessage}
        style={[styles.text, inTitle && styles.textInTitle, textStyle]}
        testID={testID}
      />
    </View>
  );
}

/**
 * The header styles replace colours only, so a tag has the same size in both places.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, sidebarHeaderTextColor }) => ({
  box: {
    alignSelf: 'center',
    backgroundColor: changeOpacity(centerChannelColor, 0.08),
    borderRadius: 4,
    paddingHorizontal: 4,
    paddingVertical: 2,
  },
  boxInTitle: { backgroundColor: changeOpacity(sidebarHeaderTextColor, 0.15) },
  text: {
    color: centerChannelColor,
    fontFamily: 'OpenSans-SemiBold, System',
    fontSize: 10,
    fontWeight: '600',
    textTransform: 'uppercase',
  },
  textInTitle: { color: changeOpacity(sidebarHeaderTextColor, 0.6) },
}));
