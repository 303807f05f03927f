import { FormattedText } from '@/components/formatted/FormattedText';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { quietText } from '@/utils/theme/color';

/** Shown instead of a setting's rows, with the reason why there is nothing to choose. */
export function SettingNote(message: { id: string; defaultMessage: string }) {
  return <FormattedText {...message} style={getStyleSheet(useTheme()).note} />;
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  note: {
    ...typography('Body', 200),
    color: quietText(centerChannelColor),
    paddingHorizontal: 20,
    paddingVertical: 8,
  },
}));
