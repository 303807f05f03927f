/*
 * Joins the first page of an answer with the pages fetched later, and gives the combined ids and
 * matches to `PostResults`. Later pages are kept in state here; a new search clears them because
 * `SearchOutcome` unmounts this component until the answer is there.
 */
import { useCallback, useMemo, useState } from 'react';
import type { FetchPage } from '@/screens/home/post_tab/use_later_pages';
import type { Search } from '@/screens/home/search/use_search';
import { fieldsOf } from '@/utils/values';
import { PostResults } from './PostResults';

interface Page {
  order: string[];
  matches?: unknown;
}

interface Props {
  first: Page;
  searchPage: Search['messages']['searchPage'];
  searchValue: string;
}

/** The messages that were found: the server's first page, and older ones as far as the user has scrolled. */
export function FoundMessages({ first, searchPage, searchValue }: Props) {
  const [later, setLater] = useState<readonly Page[]>([]);
  const fetchPage: FetchPage = useCallback(
    async (_serverUrl, number) => {
      if (!searchPage) return {};
      const page = await searchPage(number);
      // A failed page is returned to the caller but not kept, so the posts found so far stay.
      if (!page.error) setLater((pages) => [...pages, page]);
      return page;
    },
    [searchPage],
  );
  // Pages `[a, b]` and `[b, c]` give the order `[a, b, c]`. If the first page has no matches,
  // those of later pages are ignored.
  const found = useMemo(() => {
    const pages = [first, ...later];
    const matches = first.matches && Object.assign({}, ...pages.map((page) => fieldsOf(page.matches)));
    return { order: [...new Set(pages.flatMap(({ order }) => order))], matches };
  }, [first, later]);
  return <PostResults {...found} first={first.order} fetchPage={fetchPage} searchValue={searchValue} />;
}
