import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { AnimatedNumber } from './AnimatedNumber';

test.each([
  [9, 10, '09'],
  [10, 9, '0'],
  [123, 124, '123'],
])('from %i to %i the digits roll on from %s', async (from, to, start) => {
  const number = (value: number) => <AnimatedNumber animateToNumber={value} animationDuration={60_000} />;
  const { container, rerender } = await render(number(from));
  expect(container.textContent).toBe(String(from));
  await rerender(number(to));

  const rolls = container.getAnimations({ subtree: true });
  const shown = () =>
    [...container.querySelectorAll('[aria-hidden] > *')]
      .map((reel) => {
        const { top, height } = reel.getBoundingClientRect();
        return Math.round((container.getBoundingClientRect().top - top) / (height / 10));
      })
      .join('');
  for (const roll of rolls) roll.currentTime = 0;
  expect(shown()).toBe(start);
  for (const roll of rolls) roll.finish();
  expect(shown()).toBe(String(to));
});
