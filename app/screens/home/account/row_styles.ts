import { ITEM_HEIGHT } from '@/components/option/OptionItem';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { typography } from '@/theme/typography';

/** Makes the rows about the status look like the `OptionItem`s below them. */
export const getRowStyles = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  row: { alignItems: 'center', flexDirection: 'row', flexShrink: 1, gap: 16, minHeight: ITEM_HEIGHT },
  icon: { alignItems: 'center', width: 24 },
  label: { ...typography('Body', 200), color: centerChannelColor, flexGrow: 1, paddingVertical: 6 },
}));
