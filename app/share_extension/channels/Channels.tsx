/*
 * Lets the user pick the channel that a share goes to. The text of the search field is held in
 * `Channels` and passed on trimmed to `ChannelList`, which observes either the recent rows or the
 * found ones in the store. A press on a row writes the channel into the shared state and goes back
 * to the share. Everything sits in `ChosenServer`, which provides the database that the rows are
 * read from.
 */
import { useState } from 'react';
import { useIntl } from 'react-intl';
import { ScrollView, View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { NoResultsWithTerm } from '@/components/search/NoResultsWithTerm';
import { SearchBar } from '@/components/search/SearchBar';
import { COLUMN } from '@/constants/view';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { ChosenServer } from '@/share_extension/ChosenServer';
import { SIDE_MARGIN } from '@/share_extension/layout';
import { returnToShare } from '@/share_extension/routes';
import { setShareExtensionChannelId } from '@/share_extension/state';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { quietText } from '@/utils/theme/color';
import { ChannelListItem } from './ChannelListItem';
import { type ChannelRow, observeFoundRows, observeRecentRows } from './channel_rows';

const RECENT = { id: t('mobile.channel_list.recent'), defaultMessage: 'Recent' };

/** The channels of the share's server to choose from: the recent ones, or those that a search finds. */
export function Channels() {
  const styles = getStyleSheet(useTheme());
  const { locale } = useIntl();
  // Holds the text as typed, since the field must show its spaces. The list gets it trimmed: "boat
  // " searches for "boat", and spaces alone leave the recent channels on show.
  const [term, setTerm] = useState('');
  return (
    <ChosenServer>
      <View style={styles.screen}>
        <View style={styles.search}>
          <SearchBar autoCapitalize="none" autoFocus onChangeText={setTerm} value={term} />
        </View>
        <ChannelList locale={locale} term={term.trim()} />
      </View>
    </ChosenServer>
  );
}

/** The rows of the last term stay until all those of the new one have been read. */
const ChannelList = withObservables(['term', 'locale'], ({ database, term, locale }) => ({
  rows: term ? observeFoundRows(database, term, locale) : observeRecentRows(database),
}))(ChannelListView);

/**
 * `rows` comes from the observables, `term` from the parent.
 */
function ChannelListView({ rows, term }: { rows: ChannelRow[]; term: string }) {
  const styles = getStyleSheet(useTheme());
  // Only a search can come up empty here. Without a term and without rows, the header stands above
  // an empty list.
  if (term && !rows.length) {
    return (
      <View style={styles.nothing}>
        <NoResultsWithTerm term={term} />
      </View>
    );
  }
  // The term is the key of the scroll view, so another search starts at the top instead of at the
  // old position. "handled" lets a row take its press at once while the keyboard is open;
  // otherwise the first tap would just close it.
  return (
    <>
      {!term && <FormattedText {...RECENT} accessibilityRole="header" style={styles.header} />}
      <ScrollView
        contentContainerStyle={styles.rows}
        key={term}
        keyboardDismissMode="on-drag"
        keyboardShouldPersistTaps="handled"
        showsVerticalScrollIndicator={false}
      >
        {rows.map((row) => (
          <ChannelListItem key={row.id} onPress={choose} row={row} />
        ))}
      </ScrollView>
    </>
  );
}

/**
 * Stores the channel before leaving, so that the share already has it when it is shown again. It
 * needs nothing from a component and is therefore the same function on each render.
 */
function choose(channelId: string) {
  setShareExtensionChannelId(channelId);
  void returnToShare();
}

/**
 * The header and the rows share one side margin, which keeps them aligned.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  screen: { ...COLUMN, flex: 1 },
  search: { marginBottom: 8, marginHorizontal: SIDE_MARGIN, marginTop: 20 },
  header: {
    ...typography('Heading', 75),
    color: quietText(centerChannelColor),
    marginHorizontal: SIDE_MARGIN,
    marginVertical: 8,
    textTransform: 'uppercase',
  },
  rows: { paddingBottom: SIDE_MARGIN, paddingHorizontal: SIDE_MARGIN },
  nothing: { flex: 1, justifyContent: 'center' },
}));
