/*
 * Drives a rendered `SwipeRow` in a real browser by mouse, synthetic touch events, keys and its
 * handle, and judges it by where the row and its action lie on screen. The mocks and the handle's
 * ref are shared by the tests, so the calls are cleared and a closed row is rendered before each
 * one.
 */
import { createRef } from 'react';
import { Pressable, Text } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { comesInFrom, SwipeRow, type SwipeRowHandle } from './SwipeRow';

const [press, act, onOpen] = [vi.fn(), vi.fn(), vi.fn()];
const row = createRef<SwipeRowHandle>();
const inRow = () => page.getByText('row');
const action = () => page.getByText('action');
const leftOf = (part: { element(): Element }) => Math.round(part.element().getBoundingClientRect().left);
/** By the mouse, from the row's right half. */
const swipe = (from: number, distance: number) =>
  userEvent.dragAndDrop(page.getByTestId('floor'), page.getByTestId('floor'), {
    sourcePosition: { x: from, y: 20 },
    targetPosition: { x: from + distance, y: 25 },
  });

beforeEach(async () => {
  vi.clearAllMocks();
  await render(
    <div data-testid="floor" style={{ height: 200, left: 0, position: 'fixed', top: 0, width: 300 }}>
      <SwipeRow
        ref={row}
        actionsWidth={100}
        onOpen={onOpen}
        actions={
          <Pressable onPress={act} style={{ width: 100, ...comesInFrom(100) }}>
            <Text>action</Text>
          </Pressable>
        }
      >
        <Pressable onPress={press} style={{ height: 50 }}>
          <Text>row</Text>
        </Pressable>
      </SwipeRow>
    </div>,
  );
});

/**
 * Polls, since the row settles over 250 ms. The action rests at 300 - 100 = 200, and `comesInFrom`
 * holds it 100 further right while closed.
 */
const isOpen = () => expect.poll(() => [leftOf(inRow()), leftOf(action())]).toEqual([-100, 200]);
const isClosed = () => expect.poll(() => [leftOf(inRow()), leftOf(action())]).toEqual([0, 300]);

test('a long swipe opens the row and a short one does not, and neither presses it', async () => {
  await swipe(250, -30);
  await isClosed();
  await swipe(250, -130);
  await isOpen();
  // `onOpen` tells of a beginning, so the short swipe that fell back counts too.
  expect(onOpen).toHaveBeenCalledTimes(2);
  await action().click();
  expect([act.mock.calls.length, press.mock.calls.length]).toEqual([1, 0]);

  // Friction halves 130 to 65, which isn't below 40, so the open row closes.
  await swipe(50, 130);
  await isClosed();
  await inRow().click();
  expect(press).toHaveBeenCalledOnce();
});

test('a second finger neither takes over a swipe nor leaves the row half open', async () => {
  const at = (name: string, pointerId: number, clientX: number) =>
    inRow()
      .element()
      .dispatchEvent(
        new PointerEvent(name, {
          ...{ pointerId, clientX, isPrimary: pointerId === 1, pointerType: 'touch' },
          ...{ bubbles: true, buttons: name === 'pointerup' ? 0 : 1 },
        }),
      );
  at('pointerdown', 1, 250);
  at('pointermove', 1, 120);
  at('pointerdown', 2, 200);
  at('pointermove', 2, 290);
  at('pointerup', 2, 290);
  // The first finger went 250 - 120 = 130, halved to 65. Moves are placed without a transition, so
  // this needs no polling.
  expect(leftOf(inRow())).toBe(-65);
  at('pointerup', 1, 120);
  await isOpen();
});

test('a tap on what is left of an open row closes it and does nothing else', async () => {
  row.current?.open();
  await isOpen();
  // The open row still covers 0 to 200, so this point hits its cover, not the inert content.
  await page.getByTestId('floor').click({ position: { x: 50, y: 25 } });
  await isClosed();
  expect(press).not.toHaveBeenCalled();
});

test('keys reach the actions of an open row alone, and Escape leads back', async () => {
  // Focus moves to the actions only if it was in the row's content before opening.
  await userEvent.tab();
  row.current?.open();
  await isOpen();
  await userEvent.keyboard('{Enter}');
  expect([act.mock.calls.length, press.mock.calls.length]).toEqual([1, 0]);
  // Closing returns the focus to the row, so the next Enter presses it.
  await userEvent.keyboard('{Escape}');
  await isClosed();
  await userEvent.keyboard('{Enter}');
  expect([act.mock.calls.length, press.mock.calls.length]).toEqual([1, 1]);
});
