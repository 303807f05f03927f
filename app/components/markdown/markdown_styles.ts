import { Platform } from '@platform/react_native/platform';
import { type StyleProp, StyleSheet, type TextStyle, type ViewStyle } from 'react-native';
import { concatStyles, makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { typography } from '@/theme/typography';
import { changeOpacity, colouredText } from '@/utils/theme/color';

/** The styles by the kind of node, such as "strong". */
export type MarkdownTextStyles = Readonly<Record<string, TextStyle | undefined>>;

export interface MarkdownBlockStyles {
  adjacentParagraph?: ViewStyle;
  horizontalRule?: ViewStyle;
  quoteBlockIcon?: TextStyle;
}

export const getCodeFont = () => (Platform.OS === 'ios' ? 'Menlo' : 'monospace');

export const getMarkdownTextStyles = makeStyleSheetFromTheme((theme) => {
  const font = (family: string) => ({ fontFamily: `${family}, System` });
  const headingText = () => ({ paddingTop: 12, paddingBottom: 6 });
  const link = colouredText(theme.linkColor, theme.centerChannelColor);
  const highlight = () => ({ backgroundColor: theme.mentionHighlightBg, color: theme.mentionHighlightLink });
  return {
    // `fontStyle` is set in addition to the font, so that the text also stays italic in a nested style, and in scripts
    // that the font doesn't contain.
    emph: { ...font('OpenSans-Italic'), fontStyle: 'italic' },
    strong: { ...font('OpenSans-SemiBold'), fontWeight: '600' },
    del: { textDecorationLine: 'line-through' },
    link: { ...font('OpenSans'), color: link },
    heading1: typography('Heading', 700),
    heading2: typography('Heading', 600),
    heading3: typography('Heading', 500),
    heading4: typography('Heading', 400),
    heading5: typography('Heading', 300),
    heading6: typography('Heading', 200),
    heading1Text: headingText(),
    heading2Text: headingText(),
    heading3Text: headingText(),
    heading4Text: headingText(),
    heading5Text: headingText(),
    heading6Text: headingText(),
    code: { fontFamily: getCodeFont(), backgroundColor: changeOpacity(theme.centerChannelColor, 0.07) },
    codeBlock: { fontFamily: getCodeFont() },
    mention: { color: link },
    error: { ...font('OpenSans'), color: theme.errorTextColor },
    table_header_row: { ...font('OpenSans-Bold'), fontWeight: '700' },
    mention_highlight: { color: theme.mentionHighlightLink },
    highlight_without_notification: highlight(),
    search_highlight: highlight(),
  };
});

export const getMarkdownBlockStyles = makeStyleSheetFromTheme((theme) => ({
  adjacentParagraph: { marginTop: 8 },
  horizontalRule: { backgroundColor: theme.centerChannelColor, height: StyleSheet.hairlineWidth, marginVertical: 10 },
  quoteBlockIcon: { color: changeOpacity(theme.centerChannelColor, 0.5) },
}));

/** Joins the base style and those of the surrounding nodes. Inner nodes override outer ones. */
export function computeTextStyle(
  textStyles: MarkdownTextStyles,
  baseStyle: StyleProp<TextStyle>,
  context: readonly string[],
): StyleProp<TextStyle> {
  const styles = context.flatMap((entry) => textStyles[entry] ?? []);
  return styles.length ? concatStyles(baseStyle, styles) : baseStyle;
}
