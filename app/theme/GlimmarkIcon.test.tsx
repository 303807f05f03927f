/*
 * Checks in a browser that the icon font draws its glyphs differently, and how screen readers meet
 * a plain icon and a button.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { GLYPHS } from '@/constants/glyphs';
import { glyphCharacter, ICON_FONT } from '@/utils/theme/icon_font';
import { GlimmarkIcon } from './GlimmarkIcon';

test('the font has a picture of its own for every glyph', async () => {
  // Drawing on a canvas doesn't wait for a font, so without this the pictures could show a
  // fallback font.
  await document.fonts.load(`24px ${ICON_FONT}`, glyphCharacter('close'));
  const context = new OffscreenCanvas(32, 32).getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('Nothing to draw on');
  context.font = `24px ${ICON_FONT}`;
  const pictureOf = (text: string) => {
    context.clearRect(0, 0, 32, 32);
    context.fillText(text, 4, 26);
    return context.getImageData(0, 0, 32, 32).data.join();
  };
  // The blank picture is taken from the start, so a glyph that draws nothing fails as a duplicate
  // of "nothing".
  const pictures = new Map([[pictureOf(''), 'nothing']]);
  for (const name of GLYPHS) {
    const picture = pictureOf(glyphCharacter(name));
    expect(pictures.get(picture), name).toBeUndefined();
    pictures.set(picture, name);
  }
});

test('an icon is silent for screen readers, unless it is a button', async () => {
  const onPress = vi.fn();
  const screen = await render(
    <>
      <GlimmarkIcon name="check" size={24} />
      <GlimmarkIcon name="close" size={24} onPress={onPress} accessibilityLabel="Close" />
    </>,
  );
  // The button's glyph is hidden too, but `querySelector` gives the first match, which is the
  // plain icon.
  expect(screen.container.querySelector('[aria-hidden]')?.textContent).toBe(glyphCharacter('check'));
  await screen.getByRole('button', { name: 'Close' }).click();
  expect(onPress).toHaveBeenCalledOnce();
});
