import { Platform } from '@platform/react_native/platform';
import { type ReactElement, useEffect, useMemo, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { FlatList, Text, View } from 'react-native';
import { storeProfile } from '@/actions/local/user';
import { Loading } from '@/components/Loading';
import { partId } from '@/components/part_id';
import { NoResultsWithTerm } from '@/components/search/NoResultsWithTerm';
import { openUserProfile } from '@/components/user/open_user_profile';
import { type UserChanges, withChange } from '@/components/user/user_changes';
import type { UserRowSettings } from '@/components/user/user_row_settings';
import { Screens } from '@/constants';
import { COLUMN } from '@/constants/view';
import { useKeyboardHeight } from '@/hooks/keyboard';
import { useServerUrl } from '@/hooks/server_context';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { UserListRow } from './UserListRow';
import { createProfiles, createProfilesSections, type ListedMembership, type ListedUser } from './user_sections';

export interface UserListProps {
  profiles: readonly ListedUser[];
  /** If given, the list has a section for admins and one for members. */
  channelMembers?: readonly ListedMembership[];
  /** The keys are the ids of the selected users. */
  selectedIds: Readonly<Record<string, unknown>>;
  /** With so many selected users the others look disabled. The screen decides what a press on them does. */
  maxSelected?: number;
  currentUserId: string;
  handleSelectProfile: (user: ListedUser) => void;
  /** Is called when the list is scrolled near its end. Search results have only one page. */
  fetchMore: () => void;
  loading: boolean;
  /** Is drawn in place of the users if there is no `term`. */
  empty?: ReactElement;
  /** Is drawn below the last user unless `loading` is set. */
  failure?: ReactElement;
  /** Whether rows show a role instead of a check mark. */
  manageMode?: boolean;
  showManageMode?: boolean;
  showNoResults: boolean;
  /** The search term. If there is one, the list has no sections. */
  term?: string;
  tutorialWatched: boolean;
  includeUserMargin?: boolean;
  testID?: string;
}

interface Props extends UserListProps, UserRowSettings {
  changes: UserChanges;
}

type Row = { title: string } | { user: ListedUser; isFirst: boolean };

/** A list of users to choose from or to manage. */
export function UserListView(props: Props) {
  const { term, selectedIds, maxSelected = Number.POSITIVE_INFINITY, manageMode = false, testID } = props;
  const styles = getStyleSheet(useTheme());
  const rows = useRows(props);
  const handlers = useHandlers(props.handleSelectProfile);
  const hasRoom = Object.keys(selectedIds).length < maxSelected;

  const renderRow = (row: Row) =>
    'title' in row ? (
      <View role="heading" aria-level={2} style={styles.header}>
        <Text style={styles.title}>{row.title}</Text>
      </View>
    ) : (
      <UserListRow
        {...handlers}
        currentUserId={props.currentUserId}
        disabled={!hasRoom}
        hideGuestTags={props.hideGuestTags}
        highlight={row.isFirst}
        includeMargin={props.includeUserMargin}
        isCustomStatusEnabled={props.isCustomStatusEnabled}
        locale={props.locale}
        manageMode={manageMode}
        selectable={manageMode || hasRoom}
        selected={Boolean(selectedIds[row.user.id])}
        showManageMode={props.showManageMode}
        teammateNameDisplay={props.teammateNameDisplay}
        testID="create_direct_message.user_list.user_item"
        tutorialWatched={props.tutorialWatched}
        user={row.user}
      />
    );

  const nobodyFound = term && props.showNoResults && !props.failure ? <NobodyFound term={term} /> : undefined;
  return (
    <FlatList
      key={term ? 'found' : 'all'}
      contentContainerStyle={styles.content}
      data={rows}
      initialNumToRender={15}
      keyboardDismissMode={Platform.select({ android: 'on-drag', default: 'interactive' })}
      keyboardShouldPersistTaps="always"
      keyExtractor={(row) => ('title' in row ? `title ${row.title}` : row.user.id)}
      ListEmptyComponent={term ? nobodyFound : props.empty}
      ListFooterComponent={
        props.loading ? <Loading containerStyle={styles.loading} size="large" themeColor="buttonBg" /> : props.failure
      }
      maxToRenderPerBatch={16}
      onEndReached={term ? undefined : props.fetchMore}
      removeClippedSubviews
      renderItem={({ item }) => renderRow(item)}
      scrollEventThrottle={60}
      style={styles.list}
      testID={partId(testID, term ? 'flat_list' : 'section_list')}
    />
  );
}

function useRows({ profiles, channelMembers, changes, term }: Props): Row[] {
  const intl = useIntl();
  return useMemo(() => {
    // Changes come last, so that a new name moves no row under a finger.
    const toRow = (user: ListedUser, isFirst = false) => ({ user: withChange(user, changes), isFirst });
    if (term) return createProfiles(profiles, channelMembers).map((user) => toRow(user));
    return createProfilesSections(intl, profiles, channelMembers).flatMap(({ id, first, data }) => [
      { title: id },
      ...data.map((user, index) => toRow(user, first && index === 0)),
    ]);
  }, [profiles, channelMembers, changes, term, intl]);
}

/** Returns handlers that never change, so that the rows aren't rendered again for them. */
function useHandlers(onPress: (user: ListedUser) => void) {
  const openProfile = useOpenProfile();
  const latest = useRef({ onPress, openProfile });
  useEffect(() => {
    latest.current = { onPress, openProfile };
  });
  const [handlers] = useState(() => ({
    onPress: (user: ListedUser) => latest.current.onPress(user),
    onLongPress: (user: ListedUser) => latest.current.openProfile(user),
  }));
  return handlers;
}

function useOpenProfile() {
  const intl = useIntl();
  const theme = useTheme();
  const serverUrl = useServerUrl();
  return async (profile: ListedUser) => {
    const { user } = await storeProfile(serverUrl, profile);
    if (user) await openUserProfile(intl, theme, { userId: user.id, location: Screens.USER_PROFILE });
  };
}

function NobodyFound({ term }: { term: string }) {
  const styles = getStyleSheet(useTheme());
  return (
    <View style={[styles.nobody, { paddingBottom: useKeyboardHeight() }]}>
      <NoResultsWithTerm term={term} />
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => ({
  list: { backgroundColor: centerChannelBg, flex: 1 },
  content: { ...COLUMN, flexGrow: 1 },
  header: {
    backgroundColor: changeOpacity(centerChannelColor, 0.08),
    minHeight: 24,
    justifyContent: 'center',
    paddingLeft: 16,
  },
  title: { ...typography('Body', 75, 'SemiBold'), color: centerChannelColor, textAlign: 'left' },
  loading: { alignItems: 'center', justifyContent: 'center' },
  nobody: { alignItems: 'center', flexGrow: 1, justifyContent: 'center' },
}));
