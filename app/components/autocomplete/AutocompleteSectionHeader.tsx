/*
 * Draws the title above a group of suggestions, as a heading of level 3 on a single line, with a
 * spinner beside it while `loading`. The title comes as an entry of the message catalogue and is
 * translated here.
 */
import { useIntl } from 'react-intl';
import { Text, View } from 'react-native';
import { Loading } from '@/components/Loading';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { CatalogueText } from '@/utils/server/client_error';
import { quietText } from '@/utils/theme/color';
import { ROW_PADDING } from './SuggestionRow';

export function AutocompleteSectionHeader({ loading, ...title }: CatalogueText & { loading: boolean }) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.header}>
      <Text numberOfLines={1} role="heading" aria-level={3} style={styles.title}>
        {formatMessage(title)}
      </Text>
      {loading && <Loading size={14} themeColor="centerChannelColor" />}
    </View>
  );
}

/**
 * `ROW_PADDING` lines the title up with the rows below, and `flex: 1` pushes the spinner to the
 * right edge.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  header: { alignItems: 'center', flexDirection: 'row', paddingHorizontal: ROW_PADDING, paddingVertical: 8 },
  title: {
    ...typography('Body', 75, 'SemiBold'),
    color: quietText(centerChannelColor),
    flex: 1,
    textTransform: 'uppercase',
  },
}));
