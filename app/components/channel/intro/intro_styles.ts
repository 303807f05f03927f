/*
 * Holds the text styles that the introductions share, coloured from the theme.
 */
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { typography } from '@/theme/typography';
import { quietText } from '@/utils/theme/color';

/**
 * `groupTitle` and `bold` set no colour, so text nested in a coloured one keeps it. `minWidth: 0`
 * lets a long title shrink within its row.
 */
export const getIntroStyles = makeStyleSheetFromTheme(({ centerChannelColor: color }) => ({
  titleRow: { alignItems: 'center', flexDirection: 'row', gap: 8, marginTop: 12, maxWidth: '100%' },
  title: { ...typography('Heading', 700, 'SemiBold'), color, flexShrink: 1, minWidth: 0, textAlign: 'center' },
  groupTitle: typography('Heading', 600, 'SemiBold'),
  created: { ...typography('Body', 50), color: quietText(color), marginTop: 4, textAlign: 'center' },
  message: { ...typography('Body', 200), color, marginTop: 8, maxWidth: '100%', textAlign: 'center' },
  bold: typography('Body', 200, 'SemiBold'),
}));
