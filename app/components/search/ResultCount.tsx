/*
 * Writes the number of results as a line above them, in the user's language. Its role lets screen
 * readers tell a new count.
 */
import { useIntl } from 'react-intl';
import { Text } from 'react-native';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';

/**
 * `FoundCount` tells the same message, so a change here is also heard there.
 */
export const RESULTS = {
  id: t('mobile.search.results'),
  defaultMessage: '{count} search {count, plural, one {result} other {results}}',
};

/** `hasMore` says that there may be more results than `count`: "60+ search results". */
export function ResultCount({ count, hasMore = false }: { count: number; hasMore?: boolean }) {
  const text = useIntl().formatMessage(RESULTS, { count });
  // The plus goes in after formatting, behind the first run of digits of any script, wherever the
  // translation has it: "60 search results" becomes "60+ search results".
  return (
    <Text role="status" style={getStyleSheet(useTheme()).count}>
      {hasMore ? text.replace(/\p{Nd}+/u, '$&+') : text}
    </Text>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  count: { ...typography('Heading', 300), color: centerChannelColor, paddingHorizontal: 20, paddingVertical: 16 },
}));
