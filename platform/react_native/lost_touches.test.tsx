/*
 * Touches a text inside a row inside a pressable list and counts the `touchend` events that reach
 * the list, also when the row is removed before the finger lifts.
 */
import { Pressable, Text, View } from 'react-native';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { pause, tap } from './testing/tap';

test('a touch ends once for what lies around it, though the touched part was removed under the finger', async () => {
  const screen = await render(
    <Pressable testID="list" style={{ width: 200 }}>
      <View testID="row">
        <Text>number</Text>
      </View>
    </Pressable>,
  );
  const [list, row] = ['list', 'row'].map((id) => screen.getByTestId(id).element()) as [HTMLElement, HTMLElement];
  const number = screen.getByText('number').element();
  // One entry for each `touchend` heard, with the number of fingers still down, so a doubled event
  // shows as an extra entry.
  const fingersLeft: number[] = [];
  list.addEventListener('touchend', ({ touches }) => fingersLeft.push(touches.length));

  await tap(number);
  row.style.padding = '30px';
  // The padding makes 20 px down a spot of the row itself. The row now has its own listener, which
  // must stay quiet when a later touch on the number bubbles through it.
  await tap(row, { down: 20 });
  expect(fingersLeft.splice(0)).toEqual([0, 0]);
  const touch = tap(number, { ms: 200 });
  await pause(100);
  // Halfway through the touch of 200 ms.
  row.remove();
  await touch;
  expect(fingersLeft.splice(0)).toEqual([0]);

  list.append(row);
  const fingers = [0, 1].map((identifier) => new Touch({ identifier, target: number }));
  const tell = (name: string, { changed, touches }: { changed: number; touches: Touch[] }) =>
    number.dispatchEvent(
      new TouchEvent(name, { bubbles: true, changedTouches: fingers.slice(changed, changed + 1), touches }),
    );
  tell('touchstart', { changed: 0, touches: fingers.slice(0, 1) });
  tell('touchstart', { changed: 1, touches: fingers });
  row.remove();
  tell('touchend', { changed: 1, touches: fingers.slice(0, 1) });
  tell('touchend', { changed: 0, touches: [] });
  // The first finger is still down when the second lifts, hence 1 and then 0.
  expect(fingersLeft).toEqual([1, 0]);
});
