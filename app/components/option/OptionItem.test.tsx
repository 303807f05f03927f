/*
 * Renders option rows and boxes in a browser and checks what they tell their owners, how their
 * texts fit and which pictures they ask for. Real layout is needed, because several tests compare
 * measured positions and sizes. Rows of settings and of sheets are tested here too. The tests
 * share two mocks, which are cleared before each test.
 */
import type { ReactElement } from 'react';
import { View } from 'react-native';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { SettingOption } from '@/components/setting/SettingOption';
import { SlideUpPanelItem } from '@/components/sheet/SlideUpPanelItem';
import { Preferences } from '@/constants';
import { LocaleProvider } from '@/hooks/user_locale';
import { colouredText } from '@/utils/theme/color';
import { OptionBox } from './OptionBox';
import { getItemHeightWithDescription, OptionItem } from './OptionItem';

const action = vi.fn();
const onRemove = vi.fn();
/**
 * The rows take their words and reading direction from the locale, so they need a provider.
 * `OptionBox` is rendered without one below.
 */
const show = (row: ReactElement) => render(<LocaleProvider locale="en">{row}</LocaleProvider>);

beforeEach(() => void vi.clearAllMocks());

// The last entry of each case holds the arguments that the action should receive. A row without a
// value tells "", and a switch that is on tells the state it would change to, false.
test.each([
  ['a row without a value', <OptionItem key="" type="default" label="Mute" action={action} />, 'button', ['']],
  ['a chosen row', <OptionItem key="" type="select" label="Mute" value="m" selected action={action} />, 'radio', ['m']],
  ['a row with an arrow', <OptionItem key="" type="arrow" label="Mute" value="m" action={action} />, 'button', ['m']],
  ['a switch', <OptionItem key="" type="toggle" label="Mute" selected action={action} />, 'switch', [false]],
  ['a row that can go', <OptionItem key="" type="remove" label="Mute" value="m" action={action} />, 'button', ['m']],
])('%s tells its action what was pressed, by mouse and by keyboard', async (_, row, role, told) => {
  const screen = await show(row);
  const control = screen.getByRole(role, { name: 'Mute', exact: true });
  await userEvent.click(control);
  expect(action.mock.calls).toEqual([told]);
  // The focus is set by hand, so that the key reaches the control itself.
  control.element().focus();
  await userEvent.keyboard(' ');
  // The switch tells false once more, because its owner hasn't changed `selected` after the first
  // press.
  expect(action.mock.calls).toEqual([told, told]);
});

test('a large value that has no room beside its label stands below it, whole', async () => {
  // Enlarges the text of the whole document, so it has to be undone for later tests. The next line
  // sees to that even if an expectation fails.
  document.documentElement.style.fontSize = '200%';
  onTestFinished(() => void document.documentElement.style.removeProperty('font-size'));
  const screen = await show(
    <View style={{ width: 280 }}>
      <OptionItem icon="globe" label="Theme" info="Onyx" />
      <OptionItem icon="globe" label="Fuseau horaire" info="Automatique" />
    </View>,
  );
  const top = (text: string) => screen.getByText(text).element().getBoundingClientRect().top;
  await expect.poll(() => top('Automatique') - top('Fuseau horaire')).toBeGreaterThan(30); // once the text has grown
  const { clientWidth, scrollWidth } = screen.getByText('Automatique').element();
  // If the value were cut off, its content would be wider than its box.
  expect(scrollWidth).toBe(clientWidth);
  // "Onyx" is short enough to stay beside its label. The margin of 10 allows for the different
  // text sizes of label and value.
  expect(Math.abs(top('Theme') - top('Onyx'))).toBeLessThan(10);
});

test('beside a switch a label is whole, also in a zoomed page', async () => {
  const label = 'Ignore @channel, @here, @all';
  const screen = await show(
    <View style={{ width: 220 }}>
      <OptionItem type="toggle" icon="at" label={label} />
    </View>,
  );
  const { clientHeight, scrollHeight } = screen.getByText(label).element();
  // Lines hidden by a limit would make the content higher than the box.
  expect(scrollHeight).toBe(clientHeight);
});

test('a press beside a switch moves it once, and a row’s cross doesn’t press the row', async () => {
  const screen = await show(
    <>
      <OptionItem type="toggle" label="Threads" action={action} />
      <OptionItem type="remove" label="Ann" action={action} onRemove={onRemove} />
    </>,
  );
  // Presses the label and not the switch, so this covers the rest of the row.
  await userEvent.click(screen.getByText('Threads'));
  await userEvent.click(screen.getByRole('button', { name: 'Remove: Ann' }));
  expect(onRemove).toHaveBeenCalledOnce();
  // One list proves both points: the switch has told its new state once, and the cross of the
  // other row has added no call.
  expect(action.mock.calls).toEqual([[true]]);
});

test('a plug stands for a picture that can’t be loaded', async () => {
  // The image fails to load and reports an error, upon which `OptionIcon` draws the plug instead.
  const screen = await show(<OptionItem label="Poll" icon={{ uri: 'http://localhost:9/none.png' }} />);
  await expect.poll(() => screen.container.querySelector('img')).toBeNull();
  // The dot stands for the glyph of the icon. With the `u` flag it also matches a character beyond
  // U+FFFF, which would otherwise count as two.
  expect(screen.container.textContent).toMatch(/^.Poll$/u);
});

// Two sources are expected for a web picture, one from each of the two components. An empty list
// means that no image element is drawn at all.
test.each([
  ['https://apps.example/poll.png', ['/relay/https/apps.example/poll.png', '/relay/https/apps.example/poll.png']],
  ['https://', []],
  ['file:///secret.png', []],
])('the picture at %s comes through the host, or not at all', async (uri, sources) => {
  const { container } = await show(
    <>
      <OptionItem label="Poll" icon={{ uri }} />
      <SlideUpPanelItem text="Poll" leftIcon={{ uri }} onPress={action} />
    </>,
  );
  expect([...container.querySelectorAll('img')].map((picture) => picture.getAttribute('src'))).toEqual(sources);
});

test('settings are chosen with radio buttons', async () => {
  const screen = await show(<SettingOption type="select" label="All" selected={false} testID="all" />);
  await expect.element(screen.getByRole('radio', { name: 'All' })).not.toBeChecked();
  // `OptionLabel` gives this ending to the radio button of a row that isn't selected.
  await expect.element(screen.getByTestId('all.not_selected')).toBeVisible();
});

test('a setting that deletes something is red', async () => {
  const { centerChannelColor, dndIndicator } = Preferences.THEMES.denim;
  const screen = await show(<SettingOption type="default" destructive label="Delete" />);
  const color = colouredText(dndIndicator, centerChannelColor);
  await expect.element(screen.getByText('Delete')).toHaveStyle({ color });
});

test('a box with two looks follows its owner, and takes a double tap for one', async () => {
  const box = (isActive: boolean) => (
    <OptionBox text="Mute" activeText="Muted" iconName="bell-outline" isActive={isActive} onPress={action} />
  );
  const screen = await render(box(false));
  const button = screen.getByRole('button');
  await userEvent.dblClick(button);
  expect(action).toHaveBeenCalledOnce();
  // After the double tap the label is still the old one, since the box waits for its owner to pass
  // `isActive`.
  await expect.element(button).toHaveAccessibleName('Mute');
  await screen.rerender(box(true));
  await expect.element(button).toHaveAccessibleName('Muted');
});

test('a narrow box shows all words of its label', async () => {
  const screen = await render(
    <View style={{ width: 62 }}>
      <OptionBox text="Add some new members" iconName="account-plus-outline" onPress={action} testID="box" />
    </View>,
  );
  const label = screen.getByTestId('box.label').element();
  // A hidden line would add far more than 2, as a line of the label is 13 high.
  expect(label.scrollHeight - label.clientHeight).toBeLessThan(2);
});

test('a row of a sheet drops a second press that comes at once', async () => {
  const screen = await show(<SlideUpPanelItem text="Reply" leftIcon="reply-outline" onPress={action} />);
  await userEvent.dblClick(screen.getByRole('button', { name: 'Reply' }));
  expect(action).toHaveBeenCalledOnce();
});

test('in Persian, labels end on one line, whether or not a value stands beside them', async () => {
  // Covers a row without a value, one with digits and one with a Persian word.
  const rows = ['', '24', 'اشاره‌ها'].map((info) => <OptionItem key={info} info={info} label="اعضا" type="default" />);
  const screen = await render(
    <LocaleProvider locale="fa">
      <View>{rows}</View>
    </LocaleProvider>,
  );
  await expect.element(screen.getByText('24')).toBeVisible();
  const labels = screen.getByTestId('optionItem.label').elements();
  // A set of size 1 means that all labels have the same right edge, which is where Persian text
  // starts.
  expect(new Set(labels.map((label) => label.getBoundingClientRect().right)).size).toBe(1);
});

// One line comes to 26 + 16 = 42 and is raised to 48. Two lines give 26 + 32 = 58, and three 26 +
// 48 = 74.
test('a row is as high as its description needs', () =>
  expect([1, 2, 3].map(getItemHeightWithDescription)).toEqual([48, 58, 74]));
