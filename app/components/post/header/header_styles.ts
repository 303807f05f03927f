import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { typography } from '@/theme/typography';
import { changeOpacity, quietText } from '@/utils/theme/color';

/** Of the line above a post, whoever wrote it. Where large texts leave no room, it goes on in a second one. */
export const getHeaderStyles = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  line: { alignItems: 'center', columnGap: 6, flexDirection: 'row', flexWrap: 'wrap' },
  name: { ...typography('Body', 200, 'SemiBold'), color: centerChannelColor, flexShrink: 1 },
  time: { ...typography('Body', 75), color: quietText(centerChannelColor), marginTop: 3 },
  systemTime: { ...typography('Body', 75), color: changeOpacity(centerChannelColor, 0.5), marginTop: 3 },
  pale: { opacity: 0.5 },
}));
