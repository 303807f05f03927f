import { type ReactNode, use, useMemo } from 'react';
import { OpenListContext } from '@/hooks/open_list';
import { useKept } from '@/hooks/use_store';
import { MAX_COST } from '@/utils/markdown/drawing_cost';
import { ShowMoreButton } from './ShowMoreButton';

interface Props<Item> {
  /** What it is within its list, which keeps for it how much is drawn. */
  part: string;
  items: readonly Item[];
  /** The cost of drawing an item, in the units of `MAX_COST`. */
  costOf: (item: Item) => number;
  children: (shown: readonly Item[]) => ReactNode;
}

/**
 * Draws as much of a message's cards, files or reactions as a message of full length would cost, and more on request: a
 * single message may bring tens of thousands, which would freeze the page.
 */
export function Portion<Item>({ part, items, costOf, children }: Props<Item>) {
  const [portions, setPortions] = useKept(use(OpenListContext).portions, part);
  const shown = useMemo(() => takeWithin(items, portions * MAX_COST, costOf), [items, portions, costOf]);
  return (
    <>
      {children(shown)}
      {shown.length < items.length && <ShowMoreButton onPress={() => setPortions(portions + 1)} />}
    </>
  );
}

/**
 * The item that exceeds `cost` is still among them, so that there is always one. None counts for more than a portion, or
 * a press on "Show more" would bring nothing.
 */
function takeWithin<Item>(items: readonly Item[], cost: number, costOf: (item: Item) => number) {
  let left = cost;
  const end = items.findIndex((item, index) => {
    if (left <= 0) return true;
    if (index < items.length - 1) left -= Math.min(costOf(item), MAX_COST); // that of the last one changes nothing
    return false;
  });
  return end < 0 ? items : items.slice(0, end);
}
