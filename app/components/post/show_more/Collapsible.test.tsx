import { Text, View } from 'react-native';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { ReverseList } from '@/components/list/ReverseList';
import { Preferences } from '@/constants';
import { OpenListContext } from '@/hooks/open_list';
import { CustomThemeProvider } from '@/hooks/ThemeProvider';
import { LocaleProvider } from '@/hooks/user_locale';
import { OpenList } from '@/state/open_lists';
import { MAX_COST } from '@/utils/markdown/drawing_cost';
import { Collapsible } from './Collapsible';
import { Portion } from './Portion';

let list: OpenList;

beforeEach(() => {
  list = new OpenList();
});

const collapsed = Math.round(window.innerHeight * 0.4 + 54);

const content = (height: number, text = '![a picture](of/any/height.png)') => (
  <LocaleProvider locale="en">
    <CustomThemeProvider theme={Preferences.THEMES.denim}>
      <OpenListContext value={list}>
        <View testID="all">
          <Collapsible part="post" share={0.4} text={text}>
            <View style={{ height }} />
          </Collapsible>
        </View>
      </OpenListContext>
    </CustomThemeProvider>
  </LocaleProvider>
);

test('what is too high is cut off until it is opened, and loses its button when an edit shortens it', async () => {
  const screen = await render(content(collapsed + 100));
  const shownHeight = () => screen.getByTestId('all').element().firstElementChild?.clientHeight;
  expect(shownHeight()).toBe(collapsed);
  await screen.getByRole('button', { name: 'Show more' }).click();
  await expect.poll(shownHeight).toBe(collapsed + 100);
  await screen.getByRole('button', { name: 'Show less' }).click();
  await expect.poll(shownHeight).toBe(collapsed);

  await screen.rerender(content(collapsed));
  await expect.element(screen.getByRole('button')).not.toBeInTheDocument();
});

test('what was opened is drawn whole when its row comes back', async () => {
  const screen = await render(content(2000));
  const shownHeight = () => screen.getByTestId('all').element().clientHeight;
  await screen.getByRole('button', { name: 'Show more' }).click();
  await expect.poll(shownHeight).toBe(2050);
  await screen.rerender(null);
  const heights: number[] = [];
  const observer = new ResizeObserver(([entry]) => heights.push(entry?.target.clientHeight ?? 0));
  await screen.rerender(content(2000));
  observer.observe(screen.getByTestId('all').element());
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect(heights).toEqual([2050]);
});

test('of something long, as much is drawn again as was asked for', async () => {
  const long = (
    <LocaleProvider locale="en">
      <CustomThemeProvider theme={Preferences.THEMES.denim}>
        <OpenListContext value={list}>
          <Portion part="post files" items={['a', 'b', 'c']} costOf={() => MAX_COST}>
            {(shown) => <Text testID="all">{shown.join('')}</Text>}
          </Portion>
        </OpenListContext>
      </CustomThemeProvider>
    </LocaleProvider>
  );
  const screen = await render(long);
  await expect.element(screen.getByTestId('all')).toHaveTextContent('a');
  await screen.getByRole('button', { name: 'Show more' }).click();
  await screen.rerender(null);
  await screen.rerender(long);
  await expect.element(screen.getByTestId('all')).toHaveTextContent('ab');
});

test('a text that was taken for short is never cut off without a button', async () => {
  const screen = await render(content(collapsed + 100, 'Short'));
  expect(screen.getByTestId('all').element().clientHeight).toBe(collapsed + 100);
});

test.for([
  ['quick', 'a calm'],
  ['busy', 'a calm'],
  ['busy', 'a restless'],
])(
  'on a %s phone under %s finger, what one has read so far stays in its place in a list of posts while the rest opens',
  async ([phone, finger]) => {
    const screen = await render(
      <div style={{ height: collapsed + 200 }}>
        <ReverseList
          data={['older', 'post']}
          estimate={() => collapsed}
          keyOf={String}
          render={(key) => (key === 'post' ? content(2000) : <View style={{ height: 500 }} />)}
        />
      </div>,
    );
    const box = () => screen.getByTestId('all').element().getBoundingClientRect();
    await expect.element(screen.getByRole('button')).toBeVisible();
    const { top } = box();
    if (phone === 'busy') drawNothing();
    await screen.getByRole('button').click();
    if (finger === 'a restless') {
      await expect.poll(() => box().height).toBeGreaterThan(collapsed + 300);
      for (const name of ['Show less', 'Show more']) {
        (screen.getByRole('button', { name }).element() as HTMLElement).click();
        await new Promise(requestAnimationFrame);
      }
    }
    await expect.poll(() => box().height).toBeGreaterThanOrEqual(2050);
    await expect.poll(() => Math.abs(box().top - top)).toBeLessThan(10);
  },
);

/** As while frames don't come: what begins to observe sizes now hears of none. */
function drawNothing() {
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe() {}
      disconnect() {}
    },
  );
  onTestFinished(() => void vi.unstubAllGlobals());
}
