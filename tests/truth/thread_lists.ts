/** The lists of threads on a device without screens. */
import { loadEarlierThreads } from '@/actions/remote/load_threads';
import { General } from '@/constants';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getTeamThreadsSyncData, queryThreadsInTeam } from '@/database/queries/thread';
import { getThreadsListEdges } from '@/utils/post/crt';
import { readRows, storeOf } from './stored';

/** Scrolls down each team's list to its end. What is missing further up stays so. */
export async function scrollThreadLists(url: string) {
  if (!(await getIsCRTEnabled(storeOf(url)))) return;
  for (const id of await readRows(url, 'select id from MyTeam')) await scrollDown(url, id);
}

async function scrollDown(url: string, teamId: string) {
  const database = storeOf(url);
  const { earliest } = (await getTeamThreadsSyncData(database, teamId)) ?? {};
  const shown = { isFollowing: true, hasReplies: true, sort: true, earliest };
  let last = earliest && (await queryThreadsInTeam(database, teamId, shown).fetch()).at(-1)?.id;
  while (last) {
    const { threads = [] } = await loadEarlierThreads(url, teamId, last);
    last = threads.length < General.CRT_CHUNK_SIZE ? undefined : getThreadsListEdges(threads).earliestThread.id;
  }
}
