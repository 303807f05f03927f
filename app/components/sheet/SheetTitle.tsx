import { FormattedText } from '@/components/formatted/FormattedText';
import { useIsTablet } from '@/hooks/device';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';

/** The title above a sheet's rows. On a tablet the window's top bar already shows it. */
export function SheetTitle(text: { id: string; defaultMessage: string }) {
  const styles = getStyleSheet(useTheme());
  return !useIsTablet() && <FormattedText {...text} role="heading" style={styles.title} />;
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  title: { ...typography('Heading', 600, 'SemiBold'), color: centerChannelColor, marginBottom: 8 },
}));
