import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { ProgressiveImage } from './ProgressiveImage';

const drawing = (name: string) => `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" id="${name}"/>`;
const [small, large] = [drawing('small'), drawing('large')];

test('behind a thumbnail the picture is asked for once it has been in view, and then kept', async () => {
  const picture = (inViewPort: boolean) => (
    <ProgressiveImage id="a" imageUri={large} thumbnailUri={small} inViewPort={inViewPort} />
  );
  const screen = await render(picture(false));
  const sources = () => Array.from(screen.container.querySelectorAll('img'), (img) => img.getAttribute('src'));
  expect(sources()).toEqual([small]);
  await screen.rerender(picture(true));
  await screen.rerender(picture(false));
  expect(sources()).toEqual([small, large]);
});
