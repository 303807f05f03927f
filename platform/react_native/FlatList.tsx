import { createContext, use, useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { FlatListProps, ListViewToken, ViewInstance, ViewProps } from 'react-native';
import { View, FlatList as WebFlatList } from 'react-native-web';
import { HeldPlace } from './held_place';
import { RefreshControl } from './RefreshControl';
import { ScrollView } from './ScrollView';
import { ViewableRows } from './viewable_rows';

type Token = ListViewToken & { index: number };

const RowsContext = createContext<ViewableRows<Token> | undefined>(undefined);

/**
 * react-native-web's FlatList, which can also be pulled to refresh, reports the phases of a scroll, counts rows higher
 * than the list among the viewable ones, and keeps its place when rows come in above.
 */
export function FlatList<Item>(props: FlatListProps<Item>) {
  const { onRefresh, refreshing, refreshControl, onViewableItemsChanged, viewabilityConfig, ...rest } = props;
  const rows = useViewableRows(props);
  const holding = props.maintainVisibleContentPosition;
  const pull = onRefresh && (
    <RefreshControl
      refreshing={refreshing === true}
      onRefresh={onRefresh}
      progressViewOffset={props.progressViewOffset}
    />
  );
  return (
    <RowsContext value={rows}>
      <WebFlatList
        renderScrollComponent={(scroll) => <ScrollView {...scroll} />}
        CellRendererComponent={Cell}
        {...rest}
        refreshControl={
          <>
            {refreshControl ?? pull}
            {holding && <PlaceHolder first={props.data?.[0]} within={holding.autoscrollToTopThreshold ?? -1} />}
          </>
        }
      />
    </RowsContext>
  );
}

function useViewableRows<Item>({ onViewableItemsChanged, viewabilityConfig }: FlatListProps<Item>) {
  const report = useRef(onViewableItemsChanged);
  useEffect(() => {
    report.current = onViewableItemsChanged;
  });
  const [rows] = useState(() => {
    if (!onViewableItemsChanged) return undefined;
    let before: Token[] = [];
    return new ViewableRows<Token>((viewableItems) => {
      const gone = before.filter(({ key }) => !viewableItems.some((row) => row.key === key));
      const come = viewableItems.filter(({ key }) => !before.some((row) => row.key === key));
      before = viewableItems;
      report.current?.({ viewableItems, changed: [...come, ...gone.map((row) => ({ ...row, isViewable: false }))] });
    }, viewabilityConfig);
  });
  return rows;
}

interface CellProps<Item> extends ViewProps {
  cellKey: string;
  index: number;
  item: Item;
}

/** Notes its row's place, so that a touch presses no row that has just moved because others have come or gone. */
function Cell<Item>({ cellKey, index, item, ...props }: CellProps<Item>) {
  const rows = use(RowsContext);
  const cell = useRef<ViewInstance>(null);
  useEffect(() => {
    if (cell.current instanceof Element)
      return rows?.attach(cell.current, { key: cellKey, index, item, isViewable: true });
  }, [rows, cellKey, index, item]);
  return <View {...props} ref={cell} dataSet={{ top: String(index) }} />;
}

/**
 * Keeps what is on screen in its place when rows come in above it. A list that is scrolled by at most `within` follows
 * the new rows to its beginning instead.
 */
function PlaceHolder({ first, within }: { first: unknown; within: number }) {
  const marker = useRef<HTMLSpanElement>(null);
  const place = useRef<HeldPlace>(undefined);
  useEffect(() => {
    const list = marker.current?.parentElement;
    if (!list?.lastElementChild) return;
    list.style.setProperty('overflow-anchor', 'none'); // or the browser would keep the place too, and scroll again
    place.current = new HeldPlace(list);
    const hold = () => place.current?.hold(within);
    const sizes = new ResizeObserver(hold);
    sizes.observe(list.lastElementChild);
    list.addEventListener('scroll', hold, { passive: true });
    return () => {
      sizes.disconnect();
      list.removeEventListener('scroll', hold);
    };
  }, [within]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it scrolls when the first row is another one.
  useLayoutEffect(() => {
    if ((place.current?.offset ?? 0) <= within) marker.current?.parentElement?.scroll({ top: 0, behavior: 'smooth' });
  }, [first]);
  useLayoutEffect(() => place.current?.hold(within));
  return <span ref={marker} hidden />;
}
