import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { startTransition, useEffect, useRef, useState } from 'react';
import { Text } from 'react-native';
import { MarkdownScopeContext } from '@/components/markdown/markdown_scope';
import { RemoveMarkdownView } from '@/components/markdown/plain/RemoveMarkdownView';
import { authorNameOf, isNamedSystem } from '@/components/post/post_author';
import type { PostRow } from '@/components/post/post_row';
import { UnseenText } from '@/components/UnseenText';
import { useServerUrl } from '@/hooks/server_context';
import { serverNow } from '@/state/server_clock';
import { firstPieceOf } from '@/utils/markdown/drawing_cost';
import { attachmentsOf } from '@/utils/post/post_cards';
import { isOfOthers } from './use_newest_end';

/** More would take too long to hear. */
const MOST_AT_ONCE = 3;
/** Older messages that come in were missed, and are read in the list. */
const NEW_MS = 60_000;
/** After this time it can only be read in the list. */
const STAY_MS = 10_000;

/** Tells screen readers what others write in the list in front. A live list would tell its older pages too. */
export function NewMessageLog({ rows }: { rows: readonly PostRow[] }) {
  const serverUrl = useServerUrl();
  const isInFront = useIsInFront();
  const [news, setNews] = useState<readonly PostRow[]>([]);
  const newestAt = rows.findLast(isOfOthers)?.post.createAt ?? 0;
  const toldUntil = useRef(newestAt);
  useEffect(() => {
    if (newestAt <= toldUntil.current) return;
    const since = Math.max(toldUntil.current, serverNow(serverUrl) - NEW_MS);
    toldUntil.current = newestAt;
    const isNews = (row: PostRow) =>
      isOfOthers(row) && !isNamedSystem(row) && !row.post.deleteAt && row.post.createAt > since;
    const told = rows.slice(-MOST_AT_ONCE).filter(isNews);
    // Nothing that is seen or typed waits for it.
    if (told.length && isInFront())
      startTransition(() => setNews((before) => [...before, ...told].slice(-MOST_AT_ONCE)));
  }, [rows, newestAt, serverUrl, isInFront]);
  useEffect(() => {
    if (!news.length) return;
    const timer = setTimeout(() => setNews([]), STAY_MS);
    return () => clearTimeout(timer);
  }, [news]);
  return (
    <UnseenText role="log">
      {news.map((row) => (
        <Text key={row.post.id}>
          {authorNameOf(row)}: <Words row={row} />
          {'\n'}
        </Text>
      ))}
    </UnseenText>
  );
}

function Words({ row: { files, post, scope } }: { row: PostRow }) {
  const cards = attachmentsOf(post.props).map(({ fallback, title, text }) => fallback || title || text);
  const value = firstPieceOf([post.message, ...cards].filter(Boolean).join('\n\n'));
  return (
    <MarkdownScopeContext value={scope}>
      <RemoveMarkdownView enableAllWords enableEmoji value={value} />
      {value && files.length > 0 && ', '}
      {files.map(({ name }) => name).join(', ')}
    </MarkdownScopeContext>
  );
}
