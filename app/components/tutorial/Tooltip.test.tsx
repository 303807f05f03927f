import { Text, View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Tooltip } from './Tooltip';

test('a tooltip below something as tall as the window is in view, and a press beside it ends it', async () => {
  const onClose = vi.fn();
  await render(
    <Tooltip isVisible content={<Text>Press long</Text>} onClose={onClose} placement="bottom">
      <div inert>
        <View style={{ height: 2 * window.innerHeight }} />
      </div>
    </Tooltip>,
  );
  const content = page.getByText('Press long');
  await expect.element(content).toBeInViewport({ ratio: 0.99 });
  await page.getByTestId('tooltip.backdrop').click({ position: { x: 50, y: 50 } });
  expect(onClose).toHaveBeenCalledOnce();
});
