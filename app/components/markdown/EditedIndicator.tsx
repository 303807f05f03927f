/*
 * Draws the translated "(edited)" mark in the theme's text colour at an opacity of 0.3.
 */
import { type StyleProp, Text, type TextStyle } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

/**
 * The faded colour comes last in the array and so wins over one in `style`, while size and font
 * still come from the caller. Without preceding text, the separating space is left out.
 */
export const EditedIndicator = ({ followsText, style }: { followsText: boolean; style?: StyleProp<TextStyle> }) => (
  <Text style={[style, getStyleSheet(useTheme()).edited]}>
    {followsText && ' '}
    <FormattedText id={t('post_message_view.edited')} defaultMessage="(edited)" />
  </Text>
);

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  edited: { color: changeOpacity(centerChannelColor, 0.3) },
}));
