import { beforeAll } from 'vitest';
import { page } from 'vitest/browser';

/** Lets a test go on only when the app has heard of the new size, which the browser tells it a frame later. */
const resize = page.viewport.bind(page);
page.viewport = async (width, height) => {
  const isNew = innerWidth !== width || innerHeight !== height;
  const heard = isNew && new Promise((resolve) => addEventListener('resize', resolve, { once: true }));
  await resize(width, height);
  await heard;
};

beforeAll(() => page.viewport(390, 844)); // a test of another file may have left the window otherwise
