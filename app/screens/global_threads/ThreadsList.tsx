/*
 * Lists the followed threads of a team under a header with tabs, from the database, while hooks
 * load more from the server. For all threads the query reaches back to the `earliest` of the
 * team's sync record and starts again when that changes; for unread ones the bound is 0. The ids
 * found are cut to the part scrolled to, and rows are derived for that part. The footer and the
 * empty state depend on both the stored threads and the state of the loads.
 */
import { useMemo, useRef, useState } from 'react';
import { FlatList, StyleSheet } from 'react-native';
import { distinctUntilChanged, map, switchMap } from 'rxjs';
import { LateSpinner } from '@/components/LateSpinner';
import { OlderPosts } from '@/components/post_list/paging/OlderPosts';
import { ServerLoadError } from '@/components/ServerLoadError';
import { General } from '@/constants';
import type { ThreadModel } from '@/database/models/thread';
import type { Database } from '@/database/objects/database';
import type { GlobalThreadsTab } from '@/database/queries/system';
import { queryTeamThreadsSync, queryThreadsInTeam } from '@/database/queries/thread';
import { useRows } from '@/hooks/use_rows';
import { withObservables } from '@/hooks/with_observables';
import { EmptyState } from './EmptyState';
import { EndOfList } from './EndOfList';
import { Header } from './Header';
import { Thread } from './row/Thread';
import { observeThreadRows, type ThreadRow } from './row/thread_row';
import { useEarlierThreads, useLoadWhileShort, useThreadsSync } from './use_thread_loads';

interface Choice {
  teamId: string;
  tab: GlobalThreadsTab;
}

interface Props extends Choice {
  setTab: (tab: GlobalThreadsTab) => void;
  /** The thread with the latest reply comes first. */
  threads: ThreadModel[];
  /**
   * Counts all unread threads of the team, whichever tab is chosen.
   */
  unreadsCount: number;
}

function ThreadsListView({ teamId, tab, setTab, threads, unreadsCount }: Props) {
  const list = useRef<FlatList<ThreadRow>>(null);
  const sync = useThreadsSync(teamId);
  // Goes on from the last stored thread, which may lie far below the last one drawn.
  const earlier = useEarlierThreads(teamId, threads.at(-1)?.id);
  // Thousands of threads may be stored, but only those down to which the user has scrolled are read.
  const [size, setSize] = useState<number>(General.CRT_CHUNK_SIZE);
  // Kept as the same array until the threads or the size change, so that `useRows` isn't given a
  // new list at each render.
  const read = useMemo(() => threads.slice(0, size), [threads, size]);
  const rows = useRows(read, observeThreadRows);

  // The unread list is filtered, so its length says nothing about how many threads are stored; 0
  // is passed in its place.
  useLoadWhileShort(tab === 'all' ? threads.length : 0, earlier.load);

  function chooseTab(chosen: GlobalThreadsTab) {
    setTab(chosen);
    list.current?.scrollToOffset({ offset: 0, animated: true });
  }

  // Grows from what has been read, so repeated calls don't add up. With 45 threads and a chunk of,
  // say, 20, the list reads 20, 40 and then 45, and the server is asked the next time the end is
  // reached.
  function onEndReached() {
    setSize(read.length + General.CRT_CHUNK_SIZE);
    if (tab === 'all' && read.length === threads.length) void earlier.load();
  }

  // Stays empty while stored threads are still to be read, as the end of the list isn't the end of
  // the threads then.
  function drawFooter() {
    if (tab !== 'all' || !rows?.length || read.length < threads.length) return undefined;
    if (earlier.state === 'complete') return <EndOfList />;
    if (earlier.state === 'idle' && !sync.isSyncing) return undefined;
    return <OlderPosts hasFailed={earlier.state === 'failed'} onRetry={earlier.load} />;
  }

  // Undefined `rows` means that they haven't been read yet. That there are no threads is said
  // after a successful sync; before any outcome there is a spinner, and after another outcome an
  // error with a retry.
  function drawEmpty() {
    if (!rows || threads.length) return undefined;
    if (!sync.outcome) return <LateSpinner color="buttonBg" />;
    if (sync.outcome === 'loaded') return <EmptyState isUnreads={tab === 'unreads'} />;
    return <ServerLoadError isOnCenterBg loading={sync.isSyncing} onRetry={sync.retry} />;
  }

  // The two draw functions are called here and pass elements. Passed uncalled, they would be new
  // component types at each render, and React would mount their content afresh.
  return (
    <>
      <Header {...{ tab, teamId, unreadsCount }} setTab={chooseTab} />
      <FlatList
        ref={list}
        data={rows}
        keyExtractor={idOf}
        renderItem={renderRow}
        contentContainerStyle={styles.content}
        ListEmptyComponent={drawEmpty()}
        ListFooterComponent={drawFooter()}
        maxToRenderPerBatch={10}
        onEndReached={onEndReached}
        onRefresh={sync.refresh}
        refreshing={sync.isRefreshing}
        testID="global_threads.threads_list.flat_list"
      />
    </>
  );
}

/** Give it another `key` for another team. */
export const ThreadsList = withObservables(
  ['teamId', 'tab'],
  ({ database, teamId, tab }: Choice & { database: Database }) => ({
    unreadsCount: queryThreadsInTeam(database, teamId, {
      onlyUnread: true,
      hasReplies: true,
      isFollowing: true,
    }).observeCount(),
    threads: queryTeamThreadsSync(database, teamId)
      .observeWithColumns(['earliest'])
      .pipe(
        map(([stretch]) => (tab === 'all' ? stretch?.earliest : 0)),
        distinctUntilChanged(),
        switchMap((since) =>
          queryThreadsInTeam(database, teamId, {
            onlyUnread: tab !== 'all',
            hasReplies: true,
            isFollowing: true,
            sort: true,
            earliest: since,
          }).observe(),
        ),
      ),
  }),
)(ThreadsListView);

/**
 * This and `renderRow` live outside the component, so the list gets the same functions at each
 * render.
 */
const idOf = ({ thread }: ThreadRow) => thread.id;
const renderRow = ({ item }: { item: ThreadRow }) => <Thread row={item} />;

/**
 * Lets the content fill the list's height when there are few rows or none.
 */
const styles = StyleSheet.create({ content: { flexGrow: 1 } });
