/*
 * Draws a form's introduction as Markdown, in larger type than the notes of the fields and with a
 * gap below it. Channel links, the gallery and hashtags are turned off here, while `FormText`
 * itself turns off mentions.
 */
import { View } from 'react-native';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { FormText } from './FormText';

/** The text before a form's fields. */
export function DialogIntroductionText({ value }: { value: string }) {
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.introduction}>
      <FormText disableChannelLink disableGallery disableHashtags style={styles.text} value={value} />
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  introduction: { marginBottom: 20 },
  text: { ...typography('Body', 200), color: centerChannelColor },
}));
