/*
 * Builds the styles of the initial search content from the theme. `titleRow`, `row`, `modifier`
 * and `divider` share a left inset of 20, so changing one alone puts it out of line with the
 * others.
 */
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

export const getInitialStyles = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  titleRow: { alignItems: 'center', flexDirection: 'row', gap: 16, marginHorizontal: 20, marginTop: 4, minHeight: 44 },
  title: { ...typography('Heading', 300, 'SemiBold'), color: centerChannelColor, maxWidth: '100%' },
  row: { marginLeft: 20 },
  modifier: { marginHorizontal: 20 },
  divider: {
    backgroundColor: changeOpacity(centerChannelColor, 0.08),
    height: 1,
    marginBottom: 8,
    marginHorizontal: 20,
    marginTop: 12,
  },
}));
