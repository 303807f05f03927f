import { View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { SearchFilesIllustration } from '@/components/illustrations/SearchFilesIllustration';
import { SearchIllustration } from '@/components/illustrations/SearchIllustration';
import { type TabType, TabTypes } from '@/constants/search_tabs';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

const FILES = {
  id: t('mobile.no_results_with_term.files'),
  defaultMessage: 'No files matching “{term}”',
};
const MESSAGES = {
  id: t('mobile.no_results_with_term.messages'),
  defaultMessage: 'No matches found for “{term}”',
};
const HINT = {
  id: t('mobile.no_results.spelling'),
  defaultMessage: 'Check the spelling or try another search.',
};

/** Is drawn in a list if a search has found nothing. */
export function NoResultsWithTerm({ term, type }: { term: string; type?: TabType }) {
  const styles = getStyleSheet(useTheme());
  const isForFiles = type === TabTypes.FILES;
  return (
    <View aria-live="polite" style={styles.container}>
      {isForFiles ? <SearchFilesIllustration /> : <SearchIllustration />}
      <FormattedText {...(isForFiles ? FILES : MESSAGES)} style={styles.title} values={{ term }} />
      <FormattedText {...HINT} style={styles.hint} />
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  container: { alignItems: 'center', flexGrow: 1, justifyContent: 'center', paddingHorizontal: 32 },
  title: {
    ...typography('Heading', 400, 'SemiBold'),
    color: centerChannelColor,
    marginTop: 32,
    maxWidth: '100%',
    textAlign: 'center',
  },
  hint: {
    ...typography('Body', 200),
    color: changeOpacity(centerChannelColor, 0.72),
    marginTop: 8,
    textAlign: 'center',
  },
}));
