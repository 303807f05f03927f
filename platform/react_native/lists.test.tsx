/*
 * Renders lists in a real browser and checks what they report and where they stand: viewable rows,
 * presses, the phases of a scroll, pulling to refresh, and the place kept when rows are added.
 * Most handlers write a word into the shared `log`, and a test compares the joined words, so the
 * order of calls is checked as well as their number. Input comes partly from real browser events
 * and partly from setting `scrollTop`, since a list must tell the user's scrolls from the app's.
 */
import { useState } from 'react';
import { FlatList, type FlatListProps, Pressable, Text, View } from 'react-native';
import Animated, { useAnimatedScrollHandler } from 'react-native-reanimated';
import { beforeEach, expect, test, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { pull } from './testing/pull';
import { tap, untilSeen } from './testing/tap';

const log: string[] = [];
const note = (name: string) => () => log.push(name);
const scrollerOf = (element: Element) => {
  const scroller = element.closest<HTMLElement>('[data-testid="list"]');
  if (!scroller) throw new Error('There is no list');
  return scroller;
};

beforeEach(() => {
  log.length = 0;
});

/**
 * The data are the heights of the rows themselves, in a window 400 px high, so a test can work out
 * from its numbers what is in sight. `props` come last and may replace anything set here.
 */
function List({ heights, ...props }: { heights: number[] } & Partial<FlatListProps<number>>) {
  return (
    <View style={{ height: 400 }}>
      <FlatList
        testID="list"
        data={heights}
        keyExtractor={(_, index) => String(index)}
        renderItem={({ item, index }) => <Text style={{ height: item }}>{`row ${index}`}</Text>}
        {...props}
      />
    </View>
  );
}

// At the top, rows 0 and 1 are whole. Row 2 shows only 200 of its 2000 px, but these fill half of
// the 400 px list, so it counts. At 160, row 1 shows 40 of its 100 px, too few, and row 2 fills
// 360 px.
test('rows count as viewable when half of them, or half of the list, was seen for the time', async () => {
  const seen: string[] = [];
  const screen = await render(
    <List
      heights={[100, 100, 2000, 100]}
      viewabilityConfig={{ itemVisiblePercentThreshold: 50, minimumViewTime: 200 }}
      onViewableItemsChanged={({ viewableItems }) => seen.push(viewableItems.map(({ index }) => index).join())}
    />,
  );
  await expect.poll(() => seen.at(-1)).toBe('0,1,2');
  const list = scrollerOf(screen.getByText('row 0').element());
  list.scrollTop = 160;
  await expect.poll(() => seen.at(-1)).toBe('2');
  list.scrollTop = 0; // row 0 is seen too briefly to count
  list.scrollTop = 160;
  // Twice the minimum time, so a wrong report of row 0 would have arrived by now.
  await new Promise((resolve) => setTimeout(resolve, 400));
  expect(seen).toEqual(['0,1,2', '2']);
});

test('rows count as viewable though all items were replaced before the first look', async () => {
  const seen: number[] = [];
  // Each call makes new item objects with the same keys, so the second render replaces all the
  // items while the rows stay the same.
  const list = () => (
    <FlatList
      data={[{ key: 'a' }, { key: 'b' }]}
      renderItem={({ item }) => <Text>{item.key}</Text>}
      onViewableItemsChanged={({ viewableItems }) => seen.push(viewableItems.length)}
      viewabilityConfig={{ minimumViewTime: 0 }}
    />
  );
  const screen = await render(list());
  // `ViewableRows` has planned its first look by then.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  await screen.rerender(list());
  await expect.poll(() => seen).toEqual([2]);
});

test('a touch presses no row that has just moved because another one has gone', async () => {
  const list = (names: string[]) => (
    <FlatList
      data={names}
      keyExtractor={(name) => name}
      renderItem={({ item }) => <Pressable aria-label={item} onPress={note(item)} style={{ height: 50 }} />}
    />
  );
  const screen = await render(list(['ann', 'bob', 'cleo']));
  await untilSeen();
  await screen.rerender(list(['ann', 'cleo']));
  await tap(screen.getByLabelText('cleo').element());
  await tap(screen.getByLabelText('ann').element());
  // Without "bob", "cleo" has moved up from 100 to 50 px, so its tap was ignored. "ann" stayed at
  // 0 and could be pressed at once.
  expect(log).toEqual(['ann']);
  await untilSeen();
  await tap(screen.getByLabelText('cleo').element());
  expect(log).toEqual(['ann', 'cleo']);
});

// The delay falls either in the wheel event itself or in the frame after it. In both cases
// `followScrolling` must still take the scroll for the user's, as it starts its time limit only
// after two frames.
test.for([
  ['its', keepBusy],
  ['the next', () => requestAnimationFrame(keepBusy)],
] as const)('a wheel is a drag though %s frame comes late, and a scroll by code is not', async ([, makeLate]) => {
  const screen = await render(
    <List
      heights={Array(40).fill(50)}
      onScrollBeginDrag={note('begin')}
      onScrollEndDrag={note('end')}
      onMomentumScrollEnd={() => {
        log.push('still');
        // True just once, after the wheel's own scroll: the jump to 500 then adds another "still"
        // and the log no longer matches. The "still" of the first scroll by code doesn't match
        // either, so `list` is set before it is used here.
        if (log.join() === 'begin,end,still') list.scrollTop = 500;
      }}
    />,
  );
  const row = screen.getByText('row 1', { exact: true });
  await expect.element(row).toBeVisible();
  const list = scrollerOf(row.element());
  list.scrollTop = 300;
  // A scroll by code has no "begin" or "end". The log is emptied only after this "still", or it
  // would mix with the words of the wheel.
  await expect.poll(() => log.join()).toBe('still');
  log.length = 0;
  window.addEventListener('wheel', makeLate, { once: true, passive: true });
  await userEvent.wheel(screen.getByText('row 8', { exact: true }), { delta: { y: 120 } });
  await expect.poll(() => log.join()).toBe('begin,end,still,still'); // the second is that of the app's answer
});

/**
 * Blocks the page for 300 ms, longer than the 200 ms of `INPUT_COUNTS_MS`. A limit counted from
 * the wheel event would have run out.
 */
function keepBusy() {
  const end = performance.now() + 300;
  while (performance.now() < end);
}

test('a scroll is over when the finger lifts, however long it has rested, and the next one is told', async () => {
  const screen = await render(
    <List
      heights={Array(40).fill(50)}
      onScrollBeginDrag={note('begin')}
      onScrollEndDrag={note('end')}
      onMomentumScrollEnd={note('still')}
    />,
  );
  await expect.element(screen.getByText('row 1', { exact: true })).toBeVisible();
  // The second round shows that the phase went back to "still" after the first. Otherwise no new
  // "begin" would be told.
  for (const expected of ['begin,end,still', 'begin,end,still,begin,end,still']) {
    await touch('touchStart', 300);
    for (let y = 280; y >= 200; y -= 20) await touch('touchMove', y);
    // The finger rests for longer than `STILL_MS`. A scroll end that comes during this rest is
    // ignored, so the lifting itself has to bring "end" and "still".
    await new Promise((resolve) => setTimeout(resolve, 300));
    await touch('touchEnd');
    await expect.poll(() => log.join()).toBe(expected);
  }
});

/**
 * Sent through the browser's debugging protocol, since touch events dispatched by a script don't
 * scroll anything. The end of a touch has an empty list of points.
 */
const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
  cdp().send('Input.dispatchTouchEvent', { type, touchPoints: y === undefined ? [] : [{ x: 100, y }] });

const AnimatedRows = () => {
  const onScroll = useAnimatedScrollHandler(
    {
      onBeginDrag: () => log.push('begin'),
      onScroll: ({ contentOffset }) => log.push(contentOffset.y > 0 ? 'down' : 'top'),
      onMomentumEnd: () => log.push('still'),
    },
    [],
  );
  return (
    <View style={{ height: 400 }}>
      <Animated.FlatList
        data={Array(40).fill(50)}
        keyExtractor={(_, index) => String(index)}
        onScroll={onScroll}
        renderItem={({ index }) => <Text style={{ height: 50 }}>{`row ${index}`}</Text>}
      />
    </View>
  );
};

test('an animation hears the same', async () => {
  const screen = await render(<AnimatedRows />);
  await userEvent.wheel(screen.getByText('row 1', { exact: true }), { delta: { y: 120 } });
  // The number of scroll events varies, so the set keeps each word once, in the order of its first
  // appearance. "begin" must therefore come before the first "down", and a scroll event at offset
  // 0 would show up as "top".
  await expect.poll(() => [...new Set(log)].join()).toBe('begin,down,still');
});

test('a list pulled far enough refreshes once, and at rest nothing in it spins', async () => {
  const onRefresh = vi.fn();
  const screen = await render(<List heights={[100]} refreshing={false} onRefresh={onRefresh} />);
  const target = screen.getByText('row 0').element();
  // The two pulls lie on either side of `FAR_ENOUGH`, which is 70: 40 is a little over half the
  // way, and 120 is cut to the full share of 1.
  pull(target, 40);
  expect(onRefresh).not.toHaveBeenCalled();
  pull(target, 120);
  expect(onRefresh).toHaveBeenCalledOnce();
  await expect.poll(() => screen.container.getAnimations({ subtree: true })).toEqual([]);
});

/**
 * Each row is keyed by its own number, so the old rows keep their keys when -1 and then -2 are put
 * in front. All 40 are rendered at first, which gives the list its full height. The full stop in
 * the text keeps "number 1." from matching "number 12.".
 */
function Growing() {
  const [rows, setRows] = useState(() => Array.from({ length: 40 }, (_, index) => index));
  return (
    <View style={{ height: 400 }}>
      <FlatList
        testID="list"
        data={rows}
        initialNumToRender={40}
        keyExtractor={String}
        maintainVisibleContentPosition={{ minIndexForVisible: 0, autoscrollToTopThreshold: 60 }}
        renderItem={({ item }) => <Text style={{ height: 50 }}>{`number ${item}.`}</Text>}
      />
      <Text onPress={() => setRows((old) => [(old[0] ?? 0) - 1, ...old])}>add</Text>
    </View>
  );
}

test('new first rows are followed near the beginning, and elsewhere leave what is on screen in its place', async () => {
  const screen = await render(<Growing />);
  const row = screen.getByText('number 12.');
  await expect.element(row).toBeInTheDocument();
  const list = scrollerOf(row.element());
  const place = () => Math.round(row.element().getBoundingClientRect().top - list.getBoundingClientRect().top);

  list.style.overflowAnchor = 'none'; // as on an iPhone, which has no scroll anchoring
  list.scrollTop = 500;
  // The event comes later than the assignment, so this listener is still in time for it.
  await new Promise((resolve) => list.addEventListener('scroll', resolve, { once: true }));
  expect(place()).toBe(100);
  await userEvent.click(screen.getByText('add'));
  // Row 12 began at 600 px and so stood 100 px below the edge at 500. The new row pushes it to
  // 650, and the offset has to grow by the same 50.
  await expect.poll(() => list.scrollTop).toBe(550);
  expect(place()).toBe(100);

  // The row lies above the visible part and grows from 50 to 80 px, so the offset must grow by 30
  // with no change to the data.
  screen.getByText('number 0.').element().style.height = '80px';
  await expect.poll(() => list.scrollTop).toBe(580);
  expect(place()).toBe(100);

  list.scrollTop = 30;
  await new Promise((resolve) => setTimeout(resolve, 100));
  await userEvent.click(screen.getByText('add'));
  // An offset of 30 is within the threshold of 60, so the list goes to its new beginning. Keeping
  // the place would have given 80.
  await expect.poll(() => list.scrollTop).toBe(0);
});
