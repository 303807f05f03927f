/*
 * Shows the searches stored for one team, under a heading with that team's name. The wrapper
 * subscribes to the local database for the given `teamId` and feeds the view, which keeps no list
 * of its own. Pressing a row hands its term to `setRecentValue`, and removing one names it by
 * server and id.
 */
import { View } from 'react-native';
import { distinctUntilChanged, map } from 'rxjs';
import { removeSearchFromTeamSearchHistory } from '@/actions/local/team';
import { FormattedText } from '@/components/formatted/FormattedText';
import { OptionItem } from '@/components/option/OptionItem';
import { observeTeam, queryTeamSearchHistoryByTeamId } from '@/database/queries/team';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import { getInitialStyles } from './initial_styles';

interface Props {
  /** Newest first. */
  recentSearches: readonly { id: string; term: string }[];
  teamName: string;
  setRecentValue: (term: string) => void;
}

function RecentSearchesView({ recentSearches, teamName, setRecentValue }: Props) {
  const serverUrl = useServerUrl();
  const styles = getInitialStyles(useTheme());
  // Hooks have to run in the same order on each render, so this return stands below them. An empty
  // history hides the divider and heading too.
  if (!recentSearches.length) return null;
  return (
    <>
      <View style={styles.divider} />
      <View style={styles.titleRow}>
        <FormattedText
          id={t('smobile.search.recent_title')}
          defaultMessage="Recent searches in {teamName}"
          values={{ teamName }}
          numberOfLines={2}
          role="heading"
          aria-level={2}
          style={styles.title}
        />
      </View>
      {recentSearches.map(({ id, term }) => (
        <OptionItem
          key={id}
          type="remove"
          inline
          icon="clock-outline"
          label={term}
          action={() => setRecentValue(term)}
          onRemove={() => removeSearchFromTeamSearchHistory(serverUrl, id)}
          containerStyle={styles.row}
          testID="search.recent_item"
        />
      ))}
    </>
  );
}

/**
 * Naming `created_at` makes a changed time emit as well as an added or removed row, since it can
 * move a row in the newest-first order. A missing team gives an empty name, and other changes to
 * the team are dropped while its name stays the same.
 */
export const RecentSearches = withObservables(['teamId'], ({ database, teamId }) => ({
  recentSearches: queryTeamSearchHistoryByTeamId(database, teamId).observeWithColumns(['created_at']),
  teamName: observeTeam(database, teamId).pipe(
    map((team) => team?.displayName ?? ''),
    distinctUntilChanged(),
  ),
}))(RecentSearchesView);
