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

interface Query {
  text: string;
  teamId: string;
  filter: FileFilter;
}

/**
 * The current search and the server's answers to it. They stay when another team becomes the current one, and with it
 * the selected one. Found files aren't stored, so no event changes them.
 */
export function useSearch(firstTeamId: string) {
  const serverUrl = useServerUrl();
  const [teamId, setTeamId] = useSelectedTeam(firstTeamId);
  const [asked, setAsked] = useState<Query>();
  // Another file filter searches the files again, but not the messages.
  const [askedFiles, setAskedFiles] = useState<Query>();
  const filter = askedFiles?.filter ?? FileFilters.ALL;

  const searchPage = useMemo(
    () => asked && ((page = 0) => searchPosts(serverUrl, asked.teamId, { ...paramsOf(asked), page })),
    [serverUrl, asked],
  );
  const messages = { ...useAnswer(searchPage), searchPage };
  const files = useAnswer(
    useMemo(
      () => askedFiles && (() => searchFiles(serverUrl, askedFiles.teamId, paramsOf(askedFiles))),
      [serverUrl, askedFiles],
    ),
  );

  function ask(query?: Query) {
    setAsked(query);
    setAskedFiles(query);
  }

  /** Searches for `text`. If there is nothing to search for, it ends the current search. */
  function start(text: string, changes: { teamId?: string; filter?: FileFilter } = {}) {
    const query = { text, teamId, filter, ...changes };
    if (!paramsOf(query).terms) return ask();
    ask(query);
    if (query.teamId !== ALL_TEAMS_ID && text.trim()) void addSearchToTeamSearchHistory(serverUrl, query.teamId, text);
  }

  const setFilter = (next: FileFilter) => setAskedFiles(asked && { ...asked, filter: next });
  return { searched: asked, teamId, setTeamId, filter, setFilter, messages, files, start, reset: () => ask() };
}

const paramsOf = ({ text, filter }: Query) => getSearchParams(text, filter);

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
