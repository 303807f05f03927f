import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { typography } from '@/theme/typography';
import { changeOpacity, quietText } from '@/utils/theme/color';

/** The styles of the line above a post. It wraps if large texts don't fit. */
export const getHeaderStyles = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  line: { alignItems: 'center', columnGap: 6, flexDirection: 'row', flexWrap: 'wrap' },
  name: { ...typography('Body', 200, 'SemiBold'), color: centerChannelColor, flexShrink: 1 },
  time: { ...typography('Body', 75), color: quietText(centerChannelColor), marginTop: 3 },
  systemTime: { ...typography('Body', 75), color: changeOpacity(centerChannelColor, 0.5), marginTop: 3 },
  pale: { opacity: 0.5 },
}));
