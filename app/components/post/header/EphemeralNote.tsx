import type { StyleProp, TextStyle } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { t } from '@/i18n/messages';

export const EphemeralNote = ({ style }: { style: StyleProp<TextStyle> }) => (
  <FormattedText
    id={t('post_header.visible_message')}
    defaultMessage="(Only visible to you)"
    style={style}
    testID="post_header.visible_message"
  />
);
