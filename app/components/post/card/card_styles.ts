import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

/** The styles that message attachments and the cards of apps share. */
export const getCardStyles = makeStyleSheetFromTheme(({ centerChannelColor, linkColor }) => ({
  box: {
    borderColor: changeOpacity(centerChannelColor, 0.15),
    borderLeftColor: changeOpacity(linkColor, 0.6),
    borderLeftWidth: 3,
    borderRadius: 3,
    borderWidth: 1,
    gap: 8,
    marginVertical: 5,
    padding: 12,
  },
  title: { ...typography('Body', 100, 'SemiBold'), color: centerChannelColor },
  text: { ...typography('Body', 100), color: centerChannelColor, fontSize: 15 },
  controls: { columnGap: 8, flexDirection: 'row', flexWrap: 'wrap', marginTop: 4, rowGap: 8 },
}));
