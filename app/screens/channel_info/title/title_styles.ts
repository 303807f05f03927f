/*
 * Theme-dependent styles shared by the channel headings; flexShrink lets a long name give way to
 * the tags beside it.
 */
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { typography } from '@/theme/typography';
import { quietText } from '@/utils/theme/color';

export const getTitleStyles = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  title: { gap: 8, marginBottom: 16, marginTop: 24 },
  name: { ...typography('Heading', 700, 'SemiBold'), color: centerChannelColor, flexShrink: 1 },
  description: { ...typography('Body', 200), color: quietText(centerChannelColor) },
}));
