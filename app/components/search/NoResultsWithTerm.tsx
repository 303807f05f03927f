/*
 * Draws a picture, a title with the term that was searched for, and a hint, for a search without
 * results. The type of the search picks the picture and the title together, while the hint is the
 * same for both. As a polite live region, it lets screen readers tell changes of the text without
 * interrupting what they are saying.
 */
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

/**
 * Both titles get the same `values`, so the placeholder must be called `term` in each of them and
 * in their translations.
 */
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
  // Every other type, and a missing one, gets the picture and the title for messages.
  const isForFiles = type === TabTypes.FILES;
  return (
    <View aria-live="polite" style={styles.container}>
      <View style={styles.content}>
        {isForFiles ? <SearchFilesIllustration /> : <SearchIllustration />}
        <View style={styles.gap} />
        <FormattedText {...(isForFiles ? FILES : MESSAGES)} style={styles.title} values={{ term }} />
        <FormattedText {...HINT} style={styles.hint} />
      </View>
    </View>
  );
}

/**
 * The automatic margins of `content` share the free height, which centers it. They become 0 when
 * there is none, so the upper end can still be reached by scrolling. `gap` is an element of its
 * own because a margin couldn't shrink along with the picture.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  container: { flexGrow: 1, flexShrink: 1, overflowY: 'auto', paddingHorizontal: 32 },
  // In the middle. Where there is little room, the picture gives way first, then the texts can be scrolled.
  content: { alignItems: 'center', flexShrink: 1, marginVertical: 'auto' },
  gap: { flexBasis: 32, flexShrink: 1 },
  title: {
    ...typography('Heading', 400, 'SemiBold'),
    color: centerChannelColor,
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
