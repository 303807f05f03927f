import { type ReactNode, useState } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Pressable } from './Pressable';
import { Text } from './Text';

const log: string[] = [];
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/**
 * Puts a finger down in the middle of an element, or `down` pixels below that, and lifts it again: a hasty one before the
 * page has answered. It does so at `time`, however long a busy page takes.
 */
async function tap(element: Element, { down = 0, radius = 1, isHasty = false, time = Date.now() } = {}) {
  const { left, top, width, height } = element.getBoundingClientRect();
  // The page that holds the test's own shows it smaller.
  const frame = window.frameElement?.getBoundingClientRect() ?? new DOMRect(0, 0, innerWidth);
  const scale = frame.width / innerWidth;
  const x = frame.left + scale * (left + width / 2);
  const y = frame.top + scale * (top + height / 2 + down);
  const touchPoints = [{ x, y, radiusX: radius, radiusY: radius }];
  const timestamp = time / 1000;
  const landing = cdp().send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints, timestamp });
  if (!isHasty) await landing;
  await cdp().send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp });
  await pause(30);
}

beforeEach(() => pause(500)); // or the first tap would count as the second of the test before

const logged = () => log.splice(0).join();

test('a broad finger presses what lies under its middle, not the small thing beside it', async () => {
  const screen = await render(
    <Pressable onPress={() => log.push('post')} style={{ width: 300 }}>
      <Pressable onPress={() => log.push('author')} style={{ height: 20, width: 60 }} />
      <Text>A message</Text>
      <textarea aria-label="Answer" onFocus={() => log.push('focus')} onClick={(event) => event.stopPropagation()} />
    </Pressable>,
  );
  const message = screen.getByText('A message').element();
  await tap(message, { down: -6, radius: 15 });
  await tap(message, { down: 6, radius: 15 });
  expect(logged()).toBe('post,post');
  await tap(screen.getByLabelText('Answer').element(), { radius: 15 });
  expect(logged()).toBe('focus');
});

/** A press on `first` puts `second` over it. */
function Covering({ first, second }: Record<'first' | 'second', (press: () => void) => ReactNode>) {
  const [isCovered, setCovered] = useState(false);
  return (
    <div style={{ position: 'relative' }}>
      {first(() => setCovered(true))}
      {isCovered && <div style={{ inset: 0, position: 'absolute' }}>{second(() => log.push('second'))}</div>}
    </div>
  );
}

test('the second tap of a double tap doesn’t press what the first one has brought', async () => {
  const button = (name: string) => (press: () => void) => (
    <Pressable aria-label={name} onPress={press} style={{ height: 50, width: 50 }} />
  );
  const show = () => render(<Covering first={button('Open')} second={button('Apply')} />);
  const screen = await show();
  const time = Date.now();
  await tap(screen.getByLabelText('Open').element(), { time });
  const apply = screen.getByLabelText('Apply').element();
  await tap(apply, { time: time + 200 });
  expect(logged()).toBe('');
  await pause(500);
  await tap(apply);
  expect(logged()).toBe('second');
  await screen.unmount();

  await userEvent.dblClick((await show()).getByLabelText('Open'));
  expect(logged()).toBe('');
});

function Keys() {
  const [count, setCount] = useState(0);
  return (
    <div style={{ display: 'flex' }}>
      <Pressable aria-label="More" onPress={() => setCount(count + 1)} style={{ height: 20, width: 20 }}>
        <Text key={count}>{count}</Text>
      </Pressable>
      <Pressable aria-label="Log" onPress={() => log.push(String(count))} style={{ height: 20, width: 20 }} />
    </div>
  );
}

test('quick taps on one button all count, also while it redraws, and so do those on its neighbour', async () => {
  const screen = await render(<Keys />);
  for (const name of ['More', 'More', 'More', 'Log', 'Log']) await tap(screen.getByLabelText(name).element());
  expect(logged()).toBe('3,3');
});

test('on a busy page each of two quick taps presses its own button', async () => {
  const names = ['First', 'Second'];
  const screen = await render(
    <div style={{ display: 'grid', gap: 50 }}>
      {names.map((name) => (
        <Pressable key={name} aria-label={name} onPress={() => log.push(name)} style={{ height: 40, width: 40 }} />
      ))}
    </div>,
  );
  await tap(screen.getByLabelText('First').element());
  expect(logged()).toBe('First');

  const keepBusy = () => {
    const end = performance.now() + 300;
    while (performance.now() < end);
  };
  document.addEventListener('pointerdown', keepBusy, { once: true });
  await Promise.all(names.map((name) => tap(screen.getByLabelText(name).element(), { isHasty: true })));
  expect(logged()).toBe('First,Second');
});

test('after a finger has held something, the mouse can hold it too', async () => {
  const screen = await render(
    <Pressable
      role="button"
      onLongPress={() => log.push('menu')}
      delayLongPress={100}
      style={{ height: 50, width: 50 }}
    />,
  );
  const button = screen.getByRole('button');
  const lands = new Touch({ identifier: 1, target: button.element() });
  const touch = (touches: Touch[]) => ({ bubbles: true, touches, targetTouches: touches, changedTouches: [lands] });
  button.element().dispatchEvent(new TouchEvent('touchstart', touch([lands])));
  await pause(200);
  button.element().dispatchEvent(new TouchEvent('touchend', touch([])));
  await userEvent.click(button, { delay: 200 });
  expect(logged()).toBe('menu,menu');
});
