/*
 * Stacks a drawing, a heading and a paragraph in a column that centres itself in the space its
 * parent leaves. The caller supplies the drawing ready to render, while both texts are catalogue
 * entries that `FormattedText` translates.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { CatalogueText } from '@/utils/server/client_error';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  drawing: ReactNode;
  /**
   * Leaving out `values` makes the compiler reject a text that comes with values for placeholders.
   */
  title: Omit<CatalogueText, 'values'>;
  text: Omit<CatalogueText, 'values'>;
}

/** A drawing with some text, for the middle of an empty list. */
export function EmptyNotice({ drawing, title, text }: Props) {
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.notice}>
      {drawing}
      <FormattedText {...title} role="heading" aria-level={2} style={styles.title} />
      <FormattedText {...text} style={styles.text} />
    </View>
  );
}

/**
 * `flex: 1` takes the free height so that the content can be centred in it, and `maxWidth` limits
 * the column to 480.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  notice: { alignItems: 'center', alignSelf: 'center', flex: 1, justifyContent: 'center', maxWidth: 480, padding: 32 },
  title: { ...typography('Heading', 400, 'SemiBold'), color: centerChannelColor, marginTop: 24, textAlign: 'center' },
  text: {
    ...typography('Body', 200),
    color: changeOpacity(centerChannelColor, 0.72),
    marginTop: 8,
    textAlign: 'center',
  },
}));
