import { Navigation } from '@platform/navigation/navigation';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { LocaleProvider } from '@/hooks/user_locale';
import { constructRectangularPathWithBorderRadius } from '@/utils/theme/svg_path';
import { LongPressIllustration } from './LongPressIllustration';
import { TutorialHighlight } from './TutorialHighlight';
import { TutorialSwipeLeft } from './TutorialSwipeLeft';

test('the layer waits until its element is measured, then any tap ends it, also one on the card, but no lock', async () => {
  const [onShow, onDismiss] = [vi.fn(), vi.fn()];
  const layer = (endX: number) => (
    <LocaleProvider locale="en">
      <TutorialHighlight itemBounds={{ startX: 10, startY: 20, endX, endY: 60 }} {...{ onShow, onDismiss }}>
        <TutorialSwipeLeft drawing={<LongPressIllustration />} message="Press long" />
      </TutorialHighlight>
    </LocaleProvider>
  );
  const screen = await render(layer(0));
  expect(screen.getByText('Press long').query()).toBeNull();
  await screen.rerender(layer(90));
  const card = screen.getByText('Press long');
  await expect.element(card).toBeVisible();
  expect(onDismiss).not.toHaveBeenCalled();
  await expect.poll(() => onShow.mock.calls.length).toBe(1);

  Navigation.setLocked('test', true);
  await expect.poll(() => card.query()).toBeNull();
  Navigation.setLocked('test', false);
  await expect.element(card).toBeVisible();
  expect(onDismiss).not.toHaveBeenCalled();

  await userEvent.click(card, { force: true });
  expect(onDismiss).toHaveBeenCalledOnce();
});

test('the path leaves a rounded window open', () => {
  const all = { startX: 0, startY: 0, endX: 100, endY: 200 };
  const item = { startX: 10, startY: 20, endX: 90, endY: 60 };
  expect(constructRectangularPathWithBorderRadius(all, item, 8)).toBe(
    'M 0 0 L 0 200 L 100 200 L 100 0 z M 10 28 L 10 52 A 8,8 0 0 0 18,60 L 82 60 A 8,8 0 0 0 90,52 L 90 28 A 8,8 0 0 0 82,20 L 18 20 A 8,8 0 0 0 10,28',
  );
});
