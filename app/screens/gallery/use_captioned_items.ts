import { useEffect, useEffectEvent, useState } from 'react';
import { fetchPostById } from '@/actions/remote/post';
import { fetchUsersByIds } from '@/actions/remote/user';
import type { GalleryItem } from '@/components/gallery/gallery_item';
import { getPostById } from '@/database/queries/post';
import { useDatabase } from '@/hooks/database_context';
import { useServerUrl } from '@/hooks/server_context';
import { useReconnection } from '@/hooks/use_reconnection';
import { hasCaptions } from './captions';

/**
 * Fetches what isn't stored of a file that a search has found, while it is on show: its author, whom the footer names,
 * and its post. From that, the items get a recording's captions.
 */
export function useCaptionedItems(first: readonly GalleryItem[], index: number): readonly GalleryItem[] {
  const [items, setItems] = useState(first);
  const database = useDatabase();
  const serverUrl = useServerUrl();
  const { authorId, postId, postProps: given } = items[index] ?? {};
  const load = async () => {
    if (authorId) void fetchUsersByIds(serverUrl, [authorId]);
    if (!postId || hasCaptions(given)) return;
    if (!(await getPostById(database, postId))) await fetchPostById(serverUrl, postId);
    const postProps = (await getPostById(database, postId))?.props;
    if (!hasCaptions(postProps)) return;
    setItems((known) => known.map((item) => (item.postId === postId ? { ...item, postProps } : item)));
  };
  const loadNow = useEffectEvent(load);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another item may belong to another post.
  useEffect(() => void loadNow(), [postId]);
  useReconnection(load);
  return items;
}
