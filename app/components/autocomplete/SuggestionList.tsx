import { type ReactElement, useEffect, useLayoutEffect, useRef } from 'react';
import { FlatList, type FlatListProps, StyleSheet } from 'react-native';

interface Props<Row> extends Pick<FlatListProps<Row>, 'contentContainerStyle' | 'getItemLayout'> {
  rows: readonly Row[];
  keyOf: (row: Row) => string;
  renderRow: (row: Row) => ReactElement | null;
  /** The word that is being typed. When it changes, the list scrolls to its top. */
  term: string;
  onShowingChange: (isShowing: boolean) => void;
  testID: string;
}

/** Draws the rows that are in view, and tells `onShowingChange` whether there are any. */
export function SuggestionList<Row>({ rows, keyOf, renderRow, term, onShowingChange, ...props }: Props<Row>) {
  const list = useRef<FlatList<Row>>(null);
  const isShowing = rows.length > 0;
  useLayoutEffect(() => {
    if (!isShowing) return;
    onShowingChange(true);
    return () => onShowingChange(false);
  }, [isShowing, onShowingChange]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it scrolls to the top for each new `term`.
  useEffect(() => {
    list.current?.scrollToOffset({ animated: false, offset: 0 });
  }, [term]);

  if (!isShowing) return null;
  return (
    <FlatList
      ref={list}
      contentContainerStyle={styles.content}
      data={rows}
      initialNumToRender={10}
      keyboardShouldPersistTaps="always"
      keyExtractor={keyOf}
      renderItem={({ item }) => renderRow(item)}
      style={styles.list}
      windowSize={7}
      {...props}
    />
  );
}

const styles = StyleSheet.create({
  list: { overscrollBehavior: 'contain' },
  content: { paddingVertical: 4 },
});
