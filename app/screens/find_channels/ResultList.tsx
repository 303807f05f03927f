/*
 * Draws channels, people and the button for threads in one scrolling list and keeps what they show
 * up to date. `ResultList` reduces the rows to strings of ids, from which `ObservingList` builds a
 * single set of observables with `observeRowState`. `ResultListView` receives the emitted values
 * and hands them down to each `ResultRow`, which picks out its own part by id. Presses go back up
 * through `onPress` with the row itself.
 */
import { Platform } from '@platform/react_native/platform';
import { type ReactNode, useEffect, useRef } from 'react';
import { ScrollView, type ScrollViewInstance, StyleSheet, View } from 'react-native';
import type { ChannelsWithCalls } from '@/calls/views';
import { ChannelItemView } from '@/components/channel/ChannelItemView';
import { ThreadsButton } from '@/components/channel/ThreadsButton';
import { UserItemView } from '@/components/user/UserItemView';
import type { UserRowSettings } from '@/components/user/user_row_settings';
import { General } from '@/constants';
import { COLUMN } from '@/constants/view';
import type { MyChannelModel } from '@/database/models/my_channel';
import type { UserModel } from '@/database/models/user';
import type { Database } from '@/database/objects/database';
import type { NotifyPropsByChannel } from '@/database/queries/channel';
import { withServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { getUserIdFromChannelName } from '@/utils/user/user';
import { keyOf, type Row, THREADS } from './result_rows';
import { observeRowState } from './row_state';

interface Props {
  /**
   * Drawn in this order. No two may have the same `keyOf`, because React tells the rows apart by
   * it.
   */
  rows: readonly Row[];
  onPress: (row: Row) => void;
  /** Stays at the top while the list scrolls. */
  header?: ReactNode;
  /** The list scrolls to the top when the term changes. */
  term?: string;
  /** How much of the list the keyboard covers, in points. */
  keyboardOverlap: number;
  testID: string;
}

export function ResultList(props: Props) {
  const channels = props.rows.flatMap((row) => (row !== THREADS && !('username' in row) ? row : []));
  const users = props.rows.flatMap((row) => (row !== THREADS && 'username' in row ? row.id : []));
  // The name of a direct channel is made of two user ids, so `me__ann` gives `me` and `ann`. Both
  // are looked up; `ResultRow` later picks the one that isn't the current user.
  const partners = channels.flatMap(({ name, type }) => (type === General.DM_CHANNEL ? name.split('__') : []));
  // Strings compare by value: the same rows in the same order give equal props after a new render,
  // whereas fresh arrays would differ each time and look like a change.
  return (
    <ObservingList
      {...props}
      channelIds={channels.map(({ id }) => id).join(' ')}
      userIds={[...users, ...partners].join(' ')}
    />
  );
}

/**
 * The list's own props together with what `observeRowState` emits. The collections are keyed by
 * channel id, except `teamNames`, which is keyed by team id, and `users`, by user id.
 */
interface ViewProps extends Props, UserRowSettings {
  channelsWithCalls: ChannelsWithCalls;
  currentUserId: string;
  drafts: ReadonlySet<string>;
  membersCounts: ReadonlyMap<string, number>;
  myChannels: ReadonlyMap<string, MyChannelModel>;
  notifyProps: NotifyPropsByChannel;
  teamNames: ReadonlyMap<string, string>;
  unsent: ReadonlySet<string>;
  users: ReadonlyMap<string, UserModel>;
}

function ResultListView({ rows, header, term, keyboardOverlap, testID, ...props }: ViewProps) {
  // Lets the effect jump back to the top, so that a new term doesn't leave the user halfway down
  // the old results. A caller that passes no term gets this only on mounting.
  const list = useRef<ScrollViewInstance>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs whenever the term changes.
  useEffect(() => list.current?.scrollTo({ y: 0, animated: false }), [term]);
  // The bottom padding lets the last rows scroll clear of the keyboard, and `handled` lets a tap
  // on a row work while the keyboard is open instead of only closing it. Index 0 is sticky only if
  // there is a header, as the first row would stick otherwise.
  return (
    <ScrollView
      ref={list}
      contentContainerStyle={[styles.content, { paddingBottom: keyboardOverlap }]}
      keyboardDismissMode={Platform.select({ android: 'on-drag', default: 'interactive' })}
      keyboardShouldPersistTaps="handled"
      showsVerticalScrollIndicator={false}
      stickyHeaderIndices={header ? [0] : undefined}
      style={styles.list}
      testID={testID}
    >
      {header}
      {rows.map((row) => (
        <View key={keyOf(row)}>
          <ResultRow {...props} row={row} testID={testID} />
        </View>
      ))}
    </ScrollView>
  );
}

type RowProps = Omit<ViewProps, 'rows' | 'header' | 'term' | 'keyboardOverlap'> & { row: Row };

function ResultRow({ row, onPress, testID, ...state }: RowProps) {
  const { currentUserId, teamNames } = state;
  // This check has to come first: `THREADS` is a string, and the `in` operator below throws on
  // strings.
  if (row === THREADS) return <ThreadsButton onCenterBg onPress={() => onPress(row)} />;
  if ('username' in row) {
    return (
      <UserItemView
        containerStyle={styles.person}
        currentUserId={currentUserId}
        hideGuestTags={state.hideGuestTags}
        isCustomStatusEnabled={state.isCustomStatusEnabled}
        locale={state.locale}
        onUserPress={() => onPress(row)}
        showBadges
        teammateNameDisplay={state.teammateNameDisplay}
        testID={`${testID}.user_item`}
        user={row}
      />
    );
  }
  const { id, name, type } = row;
  // Undefined for a channel that has no membership in the store, such as one to be joined. The
  // optional chaining below then leaves its unread state and mentions unset.
  const myChannel = state.myChannels.get(id);
  // The team's name only helps to tell channels apart if the user has two or more teams. Stored
  // channels have `teamId` and those from the server `team_id`, hence the choice of key. Only
  // direct channels get a `teammate`.
  return (
    <ChannelItemView
      channel={row}
      currentUserId={currentUserId}
      hasCall={id in state.channelsWithCalls}
      hasDraft={state.drafts.has(id)}
      hasUnsent={state.unsent.has(id)}
      isCustomStatusEnabled={state.isCustomStatusEnabled}
      isMuted={state.notifyProps[id]?.mark_unread === General.MENTION}
      isOnCenterBg
      isUnread={myChannel?.isUnread}
      membersCount={state.membersCounts.get(id)}
      mentionsCount={myChannel?.mentionsCount}
      onPress={() => onPress(row)}
      teamDisplayName={teamNames.size > 1 ? teamNames.get('teamId' in row ? row.teamId : row.team_id) : undefined}
      teammate={
        type === General.DM_CHANNEL ? state.users.get(getUserIdFromChannelName(currentUserId, name)) : undefined
      }
      testID={`${testID}.channel_item`}
    />
  );
}

const styles = StyleSheet.create({
  list: { flex: 1 },
  content: { ...COLUMN, paddingHorizontal: 20 },
  person: { paddingBottom: 0, paddingTop: 0 }, // makes a person's row as high as a channel's
});

/**
 * Undoes the `join(' ')` in `ResultList`. An empty list arrives as an empty string, which splits
 * into one empty part; the filter drops it, so that no blank id is queried.
 */
const split = (ids: string) => ids.split(' ').filter(Boolean);

/**
 * `withServerUrl` has to be the outer wrapper, because the inner one takes `serverUrl` from its
 * props. The array names the props from which the observables are built; the rest, such as `rows`
 * and `onPress`, are for the view.
 */
const ObservingList = withServerUrl(
  withObservables(
    ['serverUrl', 'channelIds', 'userIds'],
    ({
      database,
      serverUrl,
      channelIds,
      userIds,
    }: {
      database: Database;
      serverUrl: string;
      channelIds: string;
      userIds: string;
    }) => observeRowState(database, serverUrl, { channelIds: split(channelIds), userIds: split(userIds) }),
  )(ResultListView),
);
