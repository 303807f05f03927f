import { useEffect, useMemo, useState } from 'react';
import { distinctUntilChanged } from 'rxjs';
import { addSearchToTeamSearchHistory } from '@/actions/local/team';
import { searchFiles, searchPosts } from '@/actions/remote/search';
import { ALL_TEAMS_ID } from '@/constants/team';
import { observeCurrentTeamId } from '@/database/queries/system';
import { useDatabase } from '@/hooks/database_context';
import { useServerUrl } from '@/hooks/server_context';
import { type FileFilter, FileFilters } from '@/utils/file/file';
import { getSearchParams } from './search_text';

export type Search = ReturnType<typeof useSearch>;

/** The current search and the server's answers to it. */
export function useSearch(firstTeamId: string) {
  const serverUrl = useServerUrl();
  const [teamId, setTeamId] = useSelectedTeam(firstTeamId);
  const [filter, setFilter] = useState<FileFilter>(FileFilters.ALL);
  // Includes the file filter at the start of the search. If that changes later, only the files are searched again.
  const [asked, setAsked] = useState<{ text: string; filter: FileFilter }>();

  const searchPage = useMemo(
    () =>
      asked && ((page = 0) => searchPosts(serverUrl, teamId, { ...getSearchParams(asked.text, asked.filter), page })),
    [serverUrl, teamId, asked],
  );
  const messages = { ...useAnswer(searchPage), searchPage };
  const files = useAnswer(
    useMemo(
      () => asked && (() => searchFiles(serverUrl, teamId, { ...getSearchParams(asked.text, filter) })),
      [serverUrl, teamId, asked, filter],
    ),
  );

  function reset() {
    setAsked(undefined);
    setFilter(FileFilters.ALL);
  }

  /** Searches for `text`. If there is nothing to search for, it ends the current search. */
  function start(text: string, changes: { teamId?: string; filter?: FileFilter } = {}) {
    const next = { teamId, filter, ...changes };
    setTeamId(next.teamId);
    if (!getSearchParams(text, next.filter).terms) return reset();
    setFilter(next.filter);
    setAsked({ text, filter: next.filter });
    if (next.teamId !== ALL_TEAMS_ID && text.trim()) void addSearchToTeamSearchHistory(serverUrl, next.teamId, text);
  }

  return { searched: asked?.text, teamId, setTeamId, filter, setFilter, messages, files, start, reset };
}

/** The team that the user has selected. It changes with the current team. */
function useSelectedTeam(firstTeamId: string) {
  const database = useDatabase();
  const [teamId, setTeamId] = useState(firstTeamId);
  // `withObservables` doesn't listen while the tab is hidden, but a pressed hashtag needs the current team at once.
  useEffect(() => {
    const subscription = observeCurrentTeamId(database).pipe(distinctUntilChanged()).subscribe(setTeamId);
    return () => subscription.unsubscribe();
  }, [database]);
  return [teamId, setTeamId] as const;
}

/** Calls each new `ask` once. `answer` is undefined until the newest one has answered. */
function useAnswer<Answer>(ask?: () => Promise<Answer>) {
  const [tries, setTries] = useState(0);
  const [last, setLast] = useState<{ ask: unknown; tries: number; answer: Answer }>();
  useEffect(() => {
    let isWanted = true;
    void ask?.().then((answer) => isWanted && setLast({ ask, tries, answer }));
    return () => {
      isWanted = false;
    };
  }, [ask, tries]);
  const isCurrent = last !== undefined && last.ask === ask && last.tries === tries;
  return { answer: isCurrent ? last.answer : undefined, retry: () => setTries(tries + 1) };
}
