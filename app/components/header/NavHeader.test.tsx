/*
 * Tests in a browser how the header shrinks and grows with the list below it. `Mentions` joins
 * `NavHeader`, a list of 40 rows and `useCollapsibleHeader`, and puts what the hook returns into a
 * module variable, through which the tests read its values and lock it. The open header is 140
 * high and the closed one 56, so the list has to scroll by the difference, 84, to close it.
 */
import { useCallback } from 'react';
import { type FlatList, Text, View } from 'react-native';
import Animated from 'react-native-reanimated';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { useCollapsibleHeader } from '@/hooks/collapsible_header';
import { LocaleProvider } from '@/hooks/user_locale';
import { NavHeader } from './NavHeader';
import { NavigationHeaderLargeTitle } from './NavigationHeaderLargeTitle';

/**
 * The offsets that the hook has asked the list to scroll to. Shared by the tests, so the one that
 * reads it empties it first.
 */
const snaps: number[] = [];
let header: ReturnType<typeof useCollapsibleHeader>;

function Mentions({ hasSearch = false }) {
  // Needs no dependencies, since it reads `header` only when called and so finds the value of the
  // latest render.
  const snap = useCallback((offset: number) => {
    snaps.push(offset);
    header.scrollRef.current?.scrollToOffset?.({ offset, animated: true });
  }, []);
  const { scrollRef, onScroll, ...own } = useCollapsibleHeader<FlatList>({ isLargeTitle: true, ownSnap: snap });
  header = { scrollRef, onScroll, ...own };
  return (
    <View style={{ height: 600 }}>
      <NavHeader
        title="Mentions"
        isLargeTitle
        hasSearch={hasSearch}
        hideHeader={own.hideHeader}
        lockValue={own.lockValue}
        scrollValue={own.scrollValue}
      />
      <Animated.FlatList
        ref={scrollRef}
        onScroll={onScroll}
        contentContainerStyle={{ paddingTop: own.scrollPaddingTop }}
        data={Array.from({ length: 40 }, (_, index) => `row ${index}.`)}
        keyExtractor={String}
        renderItem={({ item }) => <Text style={{ height: 50 }}>{item}</Text>}
        testID="list"
      />
    </View>
  );
}

const show = (hasSearch = false) =>
  render(
    <LocaleProvider locale="en">
      <Mentions hasSearch={hasSearch} />
    </LocaleProvider>,
  );
const list = () => page.getByTestId('list').element();
const lowerEdge = (testId: string) => page.getByTestId(testId).element().getBoundingClientRect().bottom;
/**
 * The opacity is read from the title's parent. The list is only a fallback for the types, as
 * `parentElement` may be null.
 */
const smallTitle = () =>
  getComputedStyle(page.getByTestId('navigation.header.title').element().parentElement ?? list());
/** The height of the header, and the opacity of its small title. */
const look = () => [header.headerHeight.value, Number(smallTitle().opacity)];

test('the large title makes way for the small one, and the list never jumps back', async () => {
  snaps.length = 0;
  await show();
  await expect.poll(look).toEqual([140, 0]);
  await userEvent.wheel(page.getByTestId('list'), { delta: { y: 50 } });
  // A scroll of 50 would leave the header half-way, at 90. Exactly one snap to 84 follows, which
  // leaves 140 - 84 = 56.
  await expect.poll(() => [...snaps, list().scrollTop, ...look()]).toEqual([84, 84, 56, 1]);
  list().scrollTop = 500; // as a screen reader does
  // Waits until the hook knows the new position, since the next step scrolls from there.
  await expect.poll(() => header.scrollValue.value).toBe(500);
  // 500 - 400 leaves the list at 100, from where it goes on to 0 and the header opens fully.
  await userEvent.wheel(page.getByTestId('list'), { delta: { y: -400 } });
  await expect.poll(() => [list().scrollTop, ...look()]).toEqual([0, 140, 0]); // it opens near the top
  // 20 is nearer to 0 than to 84, yet the header closes, so the nearer end doesn't decide.
  await userEvent.wheel(page.getByTestId('list'), { delta: { y: 20 } });
  await expect.poll(() => [list().scrollTop, ...look()]).toEqual([84, 56, 1]); // and never stays half-way
});

test('a search that begins brings the field into the bar; locked, the list stays there', async () => {
  await show(true);
  // At first the field lies below the 56 points that remain of a closed header. After the click
  // its lower edge is within them.
  await expect.poll(() => lowerEdge('navigation.header.search_bar.search.input')).toBeGreaterThan(100);
  await page.getByRole('searchbox').click();
  await expect.poll(() => [list().scrollTop, header.headerHeight.value]).toEqual([84, 56]);
  expect(lowerEdge('navigation.header.search_bar.search.input')).toBeLessThan(56);
  // While locked, the list returns to 84 from wherever it is scrolled. After `unlock` the same
  // scroll to 300 stays.
  header.hideHeader(true);
  list().scrollTop = 300;
  await expect.poll(() => list().scrollTop).toBe(84);
  header.unlock();
  list().scrollTop = 300;
  await expect.poll(() => header.scrollValue.value).toBe(300);
});

test('a large title is as large as its window lets it be in one line', async () => {
  // Registered before the size changes, so that the viewport is reset even if an expectation
  // fails.
  onTestFinished(() => page.viewport(414, 896));
  const screen = await render(<NavigationHeaderLargeTitle title="Gespeicherte Nachrichten" />);
  const title = screen.getByRole('heading').element();
  // With a precision of -1, `closeTo` accepts a difference of less than 5, so the narrow window
  // may give a size between 16 and 26.
  for (const [width, size] of [
    [1024, 32],
    [320, expect.closeTo(21, -1)],
  ] as const) {
    await page.viewport(width, 640);
    await expect.poll(() => Number.parseFloat(getComputedStyle(title).fontSize)).toEqual(size);
    // The two widths are equal only if no text sticks out of the title's box.
    expect(title.scrollWidth).toBe(title.clientWidth);
  }
});
