import { type ReactElement, useEffect, useLayoutEffect, useRef } from 'react';
import { FlatList, type FlatListProps, StyleSheet } from 'react-native';

interface Props<Row> extends Pick<FlatListProps<Row>, 'contentContainerStyle' | 'getItemLayout'> {
  rows: readonly Row[];
  keyOf: (row: Row) => string;
  renderRow: (row: Row) => ReactElement | null;
  /** The word that is being typed. When it changes, the list scrolls to its top. */
  term: string;
  onCountChange: (count: number) => void;
  /** How many of the rows can be chosen. By default all can. */
  count?: number;
  testID: string;
}

/** Draws the rows that are in view, and tells `onCountChange` how many there are in all. */
export function SuggestionList<Row>({ rows, keyOf, renderRow, term, onCountChange, ...props }: Props<Row>) {
  const { count = rows.length, ...ofList } = props;
  const list = useRef<FlatList<Row>>(null);
  useLayoutEffect(() => onCountChange(count), [count, onCountChange]);
  useLayoutEffect(() => () => onCountChange(0), [onCountChange]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it scrolls to the top for each new `term`.
  useEffect(() => {
    list.current?.scrollToOffset({ animated: false, offset: 0 });
  }, [term]);

  if (!rows.length) return null;
  return (
    <FlatList
      ref={list}
      // The usual cells take no tap for half a second after they have moved, and here each letter moves them.
      CellRendererComponent={undefined}
      contentContainerStyle={styles.content}
      data={rows}
      initialNumToRender={10}
      keyboardShouldPersistTaps="always"
      keyExtractor={keyOf}
      renderItem={({ item }) => renderRow(item)}
      style={styles.list}
      windowSize={7}
      {...ofList}
    />
  );
}

const styles = StyleSheet.create({
  list: { overscrollBehavior: 'contain' },
  content: { paddingVertical: 4 },
});
