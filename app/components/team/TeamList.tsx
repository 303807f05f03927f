import type { ReactElement } from 'react';
import { FlatList, StyleSheet, View } from 'react-native';
import { Loading } from '@/components/Loading';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';
import { type TeamEntry, TeamListItem, type TeamListItemProps } from './TeamListItem';

interface Props extends Omit<TeamListItemProps, 'team'> {
  teams: readonly TeamEntry[];
  /** Is called when the list is scrolled near its end. */
  onEndReached?: () => void;
  /** Whether more teams are being loaded. */
  loading?: boolean;
  /** Is drawn below the last row unless `loading` is set. */
  footer?: ReactElement;
  separatorAfterFirstItem?: boolean;
}

/** A list of teams to choose from, on a screen or in a sheet. */
export function TeamList(props: Props) {
  const { teams, onEndReached, loading = false, footer, separatorAfterFirstItem = false, ...rowProps } = props;
  return (
    <FlatList
      contentContainerStyle={styles.content}
      data={teams}
      keyboardShouldPersistTaps="handled"
      keyExtractor={({ id }) => id}
      ListFooterComponent={loading ? <Loading color={rowProps.textColor} containerStyle={styles.loading} /> : footer}
      onEndReached={onEndReached}
      renderItem={({ item, index }) => (
        <>
          <TeamListItem {...rowProps} team={item} />
          {separatorAfterFirstItem && index === 0 && <Separator />}
        </>
      )}
      style={styles.list}
      testID="team_list.flat_list"
    />
  );
}

function Separator() {
  return <View role="separator" style={getSeparatorStyles(useTheme()).line} />;
}

const styles = StyleSheet.create({
  list: { flex: 1 },
  content: { marginBottom: 4 },
  loading: { paddingVertical: 16 },
});

const getSeparatorStyles = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  line: { backgroundColor: changeOpacity(centerChannelColor, 0.08), height: 1 },
}));
