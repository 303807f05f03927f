import { useState } from 'react';
import { Text } from 'react-native';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { type TabBarProps, type TabNavigation, Tabs, useTab } from './Tabs';
import { useMissingPart } from './whole_view';

const made: string[] = [];

function Content({ name }: { name: string }) {
  useState(() => made.push(name));
  const { params, isFocused } = useTab();
  return <Text testID={name}>{`${name} ${isFocused} ${JSON.stringify(params)}`}</Text>;
}

let arrive = () => {};

/** Misses a part until `arrive` is called. */
function Late({ name }: { name: string }) {
  const [isMissing, setMissing] = useState(name !== 'Home');
  arrive = () => setMissing(false);
  useMissingPart(isMissing);
  return <Text testID={name}>{name}</Text>;
}

test('a tab that comes takes the focus out of the hidden one, and gives it back', async () => {
  let navigation: TabNavigation | undefined;
  const tabs = ['Home', 'Account'].map((name) => ({
    name,
    render: () => (
      <>
        <button type="button">{name}</button>
        {name === 'Home' && <input />}
      </>
    ),
  }));
  const screen = await render(
    <Tabs
      tabs={tabs}
      renderBar={(bar) => {
        navigation = bar.navigation;
        return null;
      }}
    />,
  );
  const button = screen.getByRole('button', { name: 'Home' }).element() as HTMLElement;
  button.focus();
  navigation?.navigate('Account');
  await expect.poll(() => document.activeElement?.textContent).toBe('Account');
  navigation?.navigate('Home');
  await expect.poll(() => document.activeElement).toBe(button);

  // After a press the field doesn't take it, since that would open the keyboard.
  await screen.getByRole('textbox').click();
  navigation?.navigate('Account');
  await screen.getByRole('button', { name: 'Account' }).click();
  navigation?.navigate('Home');
  await expect.poll(() => document.activeElement).toBe(button.closest('[tabindex="-1"]'));
});

test('tabs are made on their first visit, rest while hidden, and keep what they hold', async () => {
  made.length = 0;
  let bar: TabBarProps | undefined;
  const tab = (name: string) => ({ name, render: () => <Content name={name} /> });
  const tabs = ['Home', 'Search', 'Account'].map(tab);
  const screen = await render(
    <Tabs
      tabs={tabs}
      renderBar={(props) => {
        bar = props;
        return null;
      }}
    />,
  );
  const navigation = bar?.navigation;
  if (!navigation) throw new Error('There is no bar');
  expect(made).toEqual(['Home']);

  navigation.navigate('Search', { searchTerm: 'a', direction: 'left' });
  await expect
    .element(screen.getByTestId('Search'))
    .toHaveTextContent('Search true {"searchTerm":"a","direction":"left"}');
  navigation.navigate('Search', { searchTerm: 'b' });
  await expect.element(screen.getByTestId('Search')).toHaveTextContent('Search true {"searchTerm":"b"}');
  await expect.element(screen.getByTestId('Home')).toHaveTextContent('Home false');
  await expect.element(screen.getByTestId('Home')).not.toBeVisible();
  expect(screen.getByTestId('Home').element().getBoundingClientRect().height).toBeGreaterThan(0);
  expect([made, bar?.state.index, bar?.state.history.at(-1)]).toEqual([['Home', 'Search'], 1, { key: 'Search' }]);

  const { remove } = navigation.addListener('tabPress', (event) => event.preventDefault());
  const press = { type: 'tabPress', target: 'Home' } as const;
  expect(navigation.emit({ ...press, canPreventDefault: true }).defaultPrevented).toBe(true);
  expect(navigation.emit(press).defaultPrevented).toBe(false);
  remove();
  expect(navigation.emit({ ...press, canPreventDefault: true }).defaultPrevented).toBe(false);
});

test('on the first visit of a tab, the one before stays in view until the new one is whole, but not for long', async () => {
  let bar: TabBarProps | undefined;
  const screen = await render(
    <Tabs
      tabs={['Home', 'Search', 'Account'].map((name) => ({ name, render: () => <Late name={name} /> }))}
      renderBar={(props) => {
        bar = props;
        return null;
      }}
    />,
  );
  const seen = () =>
    ['Home', 'Search', 'Account'].filter((name) =>
      screen.getByTestId(name).query()?.checkVisibility({ checkOpacity: true, checkVisibilityCSS: true }),
    );
  bar?.navigation.navigate('Search');
  await expect.element(screen.getByTestId('Search')).toBeInTheDocument();
  expect(seen()).toEqual(['Home']);
  arrive();
  await expect.poll(seen, { interval: 10 }).toEqual(['Search']);

  bar?.navigation.navigate('Account');
  await expect.element(screen.getByTestId('Account')).toBeInTheDocument();
  expect(seen()).toEqual(['Search']);
  await expect.poll(seen).toEqual(['Account']);
});
