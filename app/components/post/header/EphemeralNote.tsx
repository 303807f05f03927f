import { FormattedText } from '@/components/formatted/FormattedText';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import { getHeaderStyles } from './header_styles';

export const EphemeralNote = () => (
  <FormattedText
    id={t('post_header.visible_message')}
    defaultMessage="(Only visible to you)"
    style={getHeaderStyles(useTheme()).time}
    testID="post_header.visible_message"
  />
);
