import { FormattedText } from '@/components/formatted/FormattedText';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';

const RESULTS = {
  id: t('mobile.search.results'),
  defaultMessage: '{count} search {count, plural, one {result} other {results}}',
};

export const ResultCount = ({ count }: { count: number }) => (
  <FormattedText {...RESULTS} role="status" style={getStyleSheet(useTheme()).count} values={{ count }} />
);

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  count: { ...typography('Heading', 300), color: centerChannelColor, paddingHorizontal: 20, paddingVertical: 16 },
}));
