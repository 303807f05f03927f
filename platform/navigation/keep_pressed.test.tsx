import { Pressable, Text, View } from 'react-native';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { keepPressed } from './keep_pressed';
import { NavigationRoot } from './NavigationRoot';
import { Navigation } from './navigation';
import { registerComponent } from './screen_registry';

afterEach(() => Navigation.reset());

const Rows = ({ open }: { open: () => void }) => (
  <View>
    {['one', 'two'].map((name) => (
      <Pressable key={name} role="button" onPress={open}>
        {({ pressed }) => <Text>{pressed ? `${name} pressed` : name}</Text>}
      </Pressable>
    ))}
  </View>
);

/** Draws two rows, which open something when they are pressed. */
async function showRows() {
  const works: { end: () => void; fail: () => void }[] = [];
  const begin = () =>
    new Promise<void>((resolve, reject) => {
      works.push({ end: resolve, fail: () => reject(new Error('offline')) });
    });
  registerComponent('Rows', () => Rows);
  registerComponent('Channel', () => () => <Text>channel</Text>);
  const screen = await render(<NavigationRoot />);
  await Navigation.setRoot({ name: 'Rows', props: { open: () => void keepPressed(begin()) } });
  await Navigation.whenStill();
  return {
    works,
    press: (name: string) => userEvent.click(screen.getByText(name)),
    looks: () => [...screen.container.querySelectorAll('[role=button]')].map((row) => row.textContent).join(),
  };
}

const pause = () => new Promise((resolve) => setTimeout(resolve, 100));

test('a row looks pressed until what it opens is there or has failed, or another row is pressed', async () => {
  const { works, press, looks } = await showRows();
  await press('one');
  expect(looks()).toBe('one pressed,two');
  works[0]?.fail();
  await expect.poll(looks).toBe('one,two');

  await press('one');
  await press('two');
  expect(looks()).toBe('one,two pressed');
  works[1]?.end();
  await pause();
  expect(looks()).toBe('one,two pressed');
  works[2]?.end();
  await expect.poll(looks).toBe('one,two');
});

test('a row looks pressed while the screen that it opens comes in, and not when one comes back', async () => {
  const { works, press, looks } = await showRows();
  await press('one');
  await Navigation.push({ name: 'Channel' });
  works[0]?.end();
  await pause();
  expect(looks()).toBe('one pressed,two');
  await Navigation.whenStill();
  await Navigation.pop();
  await expect.poll(looks).toBe('one,two');
});
