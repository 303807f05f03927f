import { IntlProvider } from 'react-intl';
import { Pressable, View } from 'react-native';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { OlderPosts } from './OlderPosts';

const message = (name: string) => <Pressable role="article" aria-label={name} style={{ padding: 9 }} />;

const press = () => userEvent.keyboard('{Enter}');
const reconnect = () => WebsocketManagerSingleton.getConnectedSubject('').next('connected');

test.each([
  ['above', 'is pressed', 'Third', press],
  ['below', 'is pressed', 'Second', press],
  ['below', 'isn’t needed any more', 'Second', reconnect],
  ['above', 'goes since the list tries again', 'Third', (tryAgain: () => unknown) => tryAgain()],
])(
  'who is at "Retry" %s the messages by keys when it %s goes on from the next one',
  async (side, _, next, retryNow) => {
    const draw = (hasFailed: boolean) => (
      <IntlProvider locale="en">
        {message('First')}
        <View>
          {side === 'below' && message('Second')}
          <View>
            <OlderPosts hasFailed={hasFailed} onRetry={tryAgain} />
          </View>
          {side === 'above' && message('Third')}
        </View>
      </IntlProvider>
    );
    const tryAgain = () => screen.rerender(draw(false));
    const screen = await render(draw(true));
    const retry = screen.getByRole('button', { name: 'Retry' });
    while (document.activeElement !== retry.element()) await userEvent.keyboard('{Tab}');
    await retryNow(tryAgain);
    await expect.element(retry).not.toBeInTheDocument();
    await expect.element(screen.getByRole('article', { name: next })).toHaveFocus();
  },
);
