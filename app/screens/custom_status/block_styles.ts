import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { textSized, typography } from '@/theme/typography';
import { changeOpacity, quietText } from '@/utils/theme/color';

/** Blocks of rows on a slightly darker ground. */
export const getBlockStyles = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => {
  const line = changeOpacity(centerChannelColor, 0.1);
  return {
    screen: { backgroundColor: centerChannelBg, flex: 1 },
    ground: { backgroundColor: changeOpacity(centerChannelColor, 0.03) },
    content: { gap: 32, paddingVertical: 32 },
    block: { backgroundColor: centerChannelBg, borderBottomWidth: 1, borderColor: line, borderTopWidth: 1 },
    title: {
      ...typography('Body', 75, 'SemiBold'),
      color: quietText(centerChannelColor),
      marginBottom: 8,
      marginHorizontal: 16,
      textTransform: 'uppercase',
    },
    row: { alignItems: 'center', flexDirection: 'row', gap: 12, minHeight: textSized(48), paddingHorizontal: 16 },
    /** For a row whose value may stand below its label. */
    wrapping: { alignContent: 'center', flexWrap: 'wrap', rowGap: 0 },
    label: { ...typography('Body', 200), color: centerChannelColor, flexGrow: 1, flexShrink: 1, fontSize: 17 },
    /** For the value of a row in Persian, whose label stands on the right. */
    first: { order: -1 },
    divider: { backgroundColor: line, height: 1, marginLeft: 16 },
  };
});
