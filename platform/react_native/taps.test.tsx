/*
 * Checks in a real browser which element a touch or a mouse click presses when elements overlap,
 * come, go or redraw. `show` renders something and waits until it counts as recognised, then `tap`
 * sends touches whose event time the test can choose. The handlers push names to the shared `log`,
 * and `logged` is compared with the presses expected since it was last read. Time matters
 * throughout: a change counts as new for 500 ms after it is painted, and `untilSeen` waits 550 ms
 * to get past that.
 */
import { afterPaint } from '@platform/device/after_paint';
import { type ReactNode, useState } from 'react';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Pressable } from './Pressable';
import { Text } from './Text';
import { pause, SEEN_MS, tap, untilSeen } from './testing/tap';

const log: string[] = [];
/**
 * Without the wait, the rendered elements would themselves be new, and a first touch would pass
 * over them.
 */
async function show(content: ReactNode) {
  const screen = await render(content);
  await untilSeen();
  return screen;
}

/**
 * Empties the log as it reads it, so the next call gives only later presses. An empty string means
 * that no handler has logged anything.
 */
const logged = () => log.splice(0).join();

test('a broad finger presses what lies under its middle, not the small thing beside it', async () => {
  const screen = await show(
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
  // The textarea stops its click from bubbling, so a `post` here would mean that the touch went to
  // the message instead.
  await tap(screen.getByLabelText('Answer').element(), { radius: 15 });
  expect(logged()).toBe('focus');
});

/** `Open` puts `Apply` over itself, or takes itself away from over it, as a slow page does after `delay`. */
function Covering({ delay, isOver }: { delay: number; isOver: boolean }) {
  const [isOpen, setOpen] = useState(false);
  const button = (name: string, onPress: () => unknown) => (
    <Pressable key={name} aria-label={name} onPress={onPress} style={{ height: 50, position: 'absolute', width: 50 }} />
  );
  const open = button('Open', () => setTimeout(() => setOpen(true), delay));
  const apply = button('Apply', () => log.push('apply'));
  // Both buttons are absolute and share one place, so the later one in the array lies on top.
  // Their keys let React keep the button that stays, rather than make it anew.
  return isOver ? [open, isOpen && apply] : [apply, !isOpen && open];
}

// The pairs fail for different reasons. With 0 and 200 the taps are within the 500 ms of a double
// tap. With 450 and 550 they aren't, but the change is only about 100 ms old. In the last case the
// finger lands at 300, while `Open` is still there, and lifts at about 600, when it has gone: the
// click then falls on `Apply`, though the touch had chosen `Open`.
test.each([
  { isOver: true, delay: 0, second: 200 },
  { isOver: true, delay: 450, second: 550 },
  { isOver: false, delay: 0, second: 200 },
  { isOver: false, delay: 450, second: 550 },
  { isOver: false, delay: 450, second: 300, ms: 300 },
])(
  'a second tap presses nothing that the first has just brought or uncovered: %o',
  async ({ second, ms, ...given }) => {
    const screen = await show(<Covering {...given} />);
    const open = screen.getByLabelText('Open').element();
    const time = Date.now();
    await tap(open, { time });
    await pause(time + second - Date.now());
    const apply = screen.getByLabelText('Apply');
    await expect.element(apply).toBeInTheDocument();
    await tap(apply.element(), { time: time + second, ms });
    expect(logged()).toBe('');
    await expect.poll(() => open.isConnected).toBe(given.isOver);
    await untilSeen();
    await tap(apply.element());
    expect(logged()).toBe('apply');
  },
);

test('what a closing screen has covered can be pressed half a second after the tap that closes it', async () => {
  const screen = await show(<Covering delay={0} isOver={true} />);
  const open = screen.getByLabelText('Open').element();
  const closing = document.createElement('button');
  closing.style.cssText = 'height: 50px; left: 0; position: fixed; top: 0; width: 50px';
  open.after(closing);
  await untilSeen();
  await tap(closing);
  // Becoming inert is what starts the half second. The removal below doesn't start it again, as
  // the node is inert when it goes, so `Open` can be pressed without another wait.
  closing.inert = true;
  await untilSeen();
  closing.remove(); // at the end of its animation
  await afterPaint();
  await tap(open);
  await expect.element(screen.getByLabelText('Apply')).toBeInTheDocument();
});

test('the second click of a double click doesn’t press what the first has brought', async () => {
  const screen = await show(<Covering delay={0} isOver={true} />);
  await userEvent.dblClick(screen.getByLabelText('Open'));
  expect(logged()).toBe('');
  // Needs no wait: for a mouse only the later clicks of a series are checked, and this is a first
  // click.
  await userEvent.click(screen.getByLabelText('Apply'));
  expect(logged()).toBe('apply');
});

test('a touch passes over what has just appeared, and presses what only looks different', async () => {
  const screen = await show(<Pressable aria-label="List" onPress={() => log.push('list')} style={{ height: 300 }} />);
  const list = screen.getByLabelText('List').element();
  // The first three are noted as changes of the row itself. New text only adds a node inside the
  // row, and a row taken out and put back in one go counts as moved, not as new.
  const changes: Record<string, (row: HTMLElement) => unknown> = {
    come: (row) => list.append(row),
    shown: (row) => row.setAttribute('data-unseen', 'false'),
    reordered: (row) => row.setAttribute('data-top', '40'),
    restyled: (row) => row.replaceChildren('3 new'),
    'moved in the page': (row) => list.prepend(row),
  };
  const rows = Object.entries(changes).map(([name, change], at) => {
    const row = document.createElement('button');
    row.style.cssText = `height: 30px; left: 0; position: absolute; top: ${at * 40}px; width: 100px`;
    row.addEventListener('click', (event) => {
      event.stopPropagation();
      log.push(name);
    });
    // The first row must stay out of the list until its change, or appending it would be a mere
    // move.
    if (name !== 'come') list.append(row);
    return { row, change };
  });
  await untilSeen();
  for (const { row, change } of rows) change(row);
  await afterPaint();
  const time = Date.now();
  // One `time` for the whole round keeps the later rows from growing old while the earlier ones
  // are tapped. The rows' middles are 40 pixels apart, beyond the 24 within which two taps are at
  // one place.
  for (const { row } of rows) await tap(row, { time });
  expect(logged()).toBe('list,list,list,restyled,moved in the page');
  // Dates the touches 550 ms later instead of waiting.
  for (const { row } of rows) await tap(row, { time: time + SEEN_MS });
  expect(logged()).toBe(Object.keys(changes).join());
});

test('what follows something in its place lets no touch through to what both have covered', async () => {
  const screen = await show(
    <Pressable aria-label="Header" onPress={() => log.push('header')} style={{ height: 99 }} />,
  );
  const [first, second] = ['first', 'second'].map((name) => {
    const banner = document.createElement('button');
    banner.style.cssText = 'height: 50px; left: 0; position: fixed; top: 0; width: 100px';
    banner.addEventListener('click', () => log.push(name));
    return banner;
  }) as [HTMLButtonElement, HTMLButtonElement];
  screen.container.append(first);
  await untilSeen();
  const time = Date.now();
  // Removal and insertion under one parent reach the observer together, which marks `second` as a
  // successor. Merely appended, it would be passed over and the header pressed.
  first.replaceWith(second);
  await afterPaint();
  await tap(second, { time });
  expect(logged()).toBe('');
  await untilSeen();
  await tap(second);
  expect(logged()).toBe('second');
  second.remove();
});

/**
 * The changing key makes React replace the text at each count, so there is something new under the
 * finger while the button around it stays.
 */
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
  const screen = await show(<Keys />);
  // The middles of the two buttons are only 20 pixels apart, so `Log` is near the last tap on
  // `More`. It is pressed all the same, because `More` still lies where it was tapped.
  for (const name of ['More', 'More', 'More', 'Log', 'Log']) await tap(screen.getByLabelText(name).element());
  expect(logged()).toBe('3,3');
});

test('on a busy page each of two quick taps presses its own button', async () => {
  const names = ['First', 'Second'];
  const screen = await show(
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
  // The middles are 90 pixels apart, so a click on one button isn't matched to a touch on the
  // other.
  await Promise.all(names.map((name) => tap(screen.getByLabelText(name).element(), { isHasty: true })));
  expect(logged()).toBe('First,Second');
});

test('after a finger has held something, the mouse can hold it too', async () => {
  const screen = await show(
    <Pressable
      role="button"
      onLongPress={() => log.push('menu')}
      delayLongPress={100}
      style={{ height: 50, width: 50 }}
    />,
  );
  const button = screen.getByRole('button');
  await tap(button.element(), { ms: 200 });
  // The mouse's own pointerdown has to clear the remembered touch. Both holds, 200 and 1000 ms,
  // outlast the delay of 100.
  await userEvent.click(button, { delay: 1000 });
  expect(logged()).toBe('menu,menu');
});
