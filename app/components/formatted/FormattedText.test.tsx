/*
 * Checks in a browser that translated texts place their elements correctly and that relative times
 * are updated only on request. The message id has no translation here, so the default message is
 * what gets formatted.
 */
import type { ReactNode } from 'react';
import { Text } from 'react-native';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { LocaleProvider } from '@/hooks/user_locale';
import { FormattedRelativeTime } from './FormattedRelativeTime';
import { FormattedText } from './FormattedText';

/**
 * One element has a key and the other has none, so both kinds pass through `FormattedText`.
 */
const values = {
  name: <Text key="name">Ann</Text>,
  team: <Text>the team</Text>,
  count: 2,
  b: (text: ReactNode) => [text, '!'],
};

// The second message uses each element twice. With their own keys the two copies of "Ann" would
// clash, which is why the pieces are keyed by position.
test.each([
  ['{name} joined {team}', 'Ann joined the team'],
  ['{team} has {name} now, and {name} has {team}', 'the team has Ann now, and Ann has the team'],
  ['{count, plural, one {day} other {days}} <b>left</b>', 'days left!'],
  ['Nobody joined', 'Nobody joined'],
])('the message "%s" shows its elements where it has them', async (defaultMessage, text) => {
  // React reports missing and duplicate keys through `console.error`, so a silent console shows
  // that the keys are right.
  const complaints = vi.spyOn(console, 'error');
  const screen = await render(
    <LocaleProvider locale="en">
      <FormattedText id="none" defaultMessage={defaultMessage} values={values} testID="text" />
    </LocaleProvider>,
  );
  await expect.element(screen.getByTestId('text')).toHaveTextContent(text);
  expect(complaints).not.toHaveBeenCalled();
});

test('a time from now is told anew when asked to', async () => {
  // Only these two are faked. Other timers, such as `setTimeout`, keep running for the rendering.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval'] });
  // At 59 seconds the text is still "now". One more second makes 60, which is "1 minute ago" for
  // the component that updates.
  const value = Date.now() - 59_000;
  const screen = await render(
    <LocaleProvider locale="en">
      <FormattedRelativeTime value={value} testID="still" />
      <FormattedRelativeTime value={value} updateIntervalInSeconds={1} testID="running" />
    </LocaleProvider>,
  );
  vi.advanceTimersByTime(1000);
  vi.useRealTimers();
  await expect.element(screen.getByTestId('running')).toHaveTextContent('1 minute ago');
  await expect.element(screen.getByTestId('still')).toHaveTextContent('now');
});
