import { type ReactElement, type Ref, useCallback, useMemo } from 'react';
import { FlatList, type FlatListProps, StyleSheet } from 'react-native';
import { useAnotherTryWhenOpened } from '@/components/post/content/missing_pictures';
import type { PostRow } from '@/components/post/post_row';
import type { PostModel } from '@/database/models/post';
import { ExtraKeyboardProvider } from '@/hooks/extra_keyboard';
import { OpenListContext, useOpenList } from '@/hooks/open_list';
import { usePostRows } from '@/hooks/use_post_rows';
import { getDateForDateLine, selectOrderedPosts } from '@/utils/post/post_list';
import { DateSeparator } from './DateSeparator';
import { announceViewable, type Item, includesPost, keyOfItem, zoneOf } from './list_items';

type OwnListProps = 'data' | 'renderItem' | 'keyExtractor' | 'ListEmptyComponent' | 'onViewableItemsChanged';

interface Props extends Omit<FlatListProps<Item>, OwnListProps> {
  ref?: Ref<FlatList<Item>>;
  /** Sorted from oldest to newest. Pass the same array while its content is the same. */
  posts: readonly PostModel[];
  /** The name of the screen. The posts must have the same `location`. */
  location: string;
  /** Pass the same function each time, since a new one renders all rows again. */
  renderPost: (row: PostRow) => ReactElement;
  /** Is drawn if there are no posts. */
  empty: ReactElement;
}

/** Posts from several conversations, such as search results. The newest is at the top, and each day has a heading. */
export function PostCollection({ posts, location, renderPost, empty, contentContainerStyle, ...list }: Props) {
  const rows = usePostRows(posts, { hasNeighbours: false });
  const open = useOpenList(location, { holdsPost: (id) => includesPost(posts, id) }, posts);
  useAnotherTryWhenOpened();
  const timezone = zoneOf(rows);
  const items = useMemo(() => selectOrderedPosts((rows ?? []).toReversed(), { timezone }), [rows, timezone]);
  const renderItem = useCallback(
    ({ item }: { item: Item }) => {
      if (item.type === 'date') return <DateSeparator date={getDateForDateLine(item.value)} timezone={item.timezone} />;
      return item.type === 'post' ? renderPost(item.value) : null;
    },
    [renderPost],
  );

  function onViewable({ viewableItems }: { viewableItems: { item: Item }[] }) {
    const viewable = viewableItems.map(({ item }) => item);
    if (viewable.length) announceViewable(location, viewable, items);
  }

  const areRowsRead = rows?.length === posts.length;
  return (
    <OpenListContext value={open}>
      <ExtraKeyboardProvider>
        <FlatList
          {...list}
          data={items}
          keyExtractor={keyOfItem}
          renderItem={renderItem}
          contentContainerStyle={[styles.content, contentContainerStyle]}
          onEndReached={areRowsRead ? list.onEndReached : undefined} // an empty list counts as scrolled to its end
          ListEmptyComponent={areRowsRead ? empty : undefined}
          onViewableItemsChanged={onViewable}
        />
      </ExtraKeyboardProvider>
    </OpenListContext>
  );
}

const styles = StyleSheet.create({ content: { flexGrow: 1, paddingVertical: 8 } });
