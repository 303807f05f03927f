import { IntlProvider } from 'react-intl';
import { Pressable, View } from 'react-native';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { OlderPosts } from './OlderPosts';

const message = (name: string) => <Pressable role="article" aria-label={name} style={{ padding: 9 }} />;

test.each([
  ['above', 'Third'],
  ['below', 'Second'],
])('who presses "Retry" %s the messages by a key goes on from the next one', async (side, next) => {
  const draw = (hasFailed: boolean) => (
    <IntlProvider locale="en">
      {message('First')}
      <View>
        {side === 'below' && message('Second')}
        <View>
          <OlderPosts hasFailed={hasFailed} onRetry={() => screen.rerender(draw(false))} />
        </View>
        {side === 'above' && message('Third')}
      </View>
    </IntlProvider>
  );
  const screen = await render(draw(true));
  const retry = screen.getByRole('button', { name: 'Retry' });
  while (document.activeElement !== retry.element()) await userEvent.keyboard('{Tab}');
  await userEvent.keyboard('{Enter}');
  await expect.element(retry).not.toBeInTheDocument();
  await expect.element(screen.getByRole('article', { name: next })).toHaveFocus();
});
