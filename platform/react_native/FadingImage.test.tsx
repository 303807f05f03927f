import { Image, View, type ViewInstance } from 'react-native';
import { expect, onTestFinished, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { FadingImage } from './FadingImage';

const drawing = (color: string) => {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="60" height="30"><rect width="60" height="30" fill="${color}"/></svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
};

test('the placeholder stays until the picture is there, and another picture begins anew', async () => {
  const onError = vi.fn();
  const measured = vi.fn();
  const picture = (key: string, uri?: string) => (
    <FadingImage
      ref={(view: ViewInstance | null) => view?.measureInWindow((_x, _y, width, height) => measured(width, height))}
      recyclingKey={key}
      placeholder={{ uri: drawing('red') }}
      source={uri ? { uri } : undefined}
      transition={20}
      onError={onError}
      style={{ width: 40, height: 20 }}
    />
  );
  const screen = await render(picture('a'));
  const opacities = () => [...screen.container.querySelectorAll('img')].map((image) => getComputedStyle(image).opacity);
  expect(opacities()).toEqual(['1']);
  await screen.rerender(picture('a', drawing('blue')));
  await expect.poll(opacities).toEqual(['0', '1']);
  expect(screen.container.querySelector('img:last-child')?.clientWidth).toBe(40);
  await screen.rerender(picture('b', 'data:image/png;base64,AAAA'));
  await expect.poll(() => onError.mock.calls.length).toBe(1);
  expect(opacities()).toEqual(['1', '0']);
  expect(measured).toHaveBeenLastCalledWith(40, 20);
});

test.each([
  ['Chromium', 'ends loading'],
  ['Firefox', 'is loaded once'],
])('in %s, a picture that leaves the page while it loads %s; one that stays goes on', async (browser) => {
  const uri = drawing('green');
  const isChromium = browser === 'Chromium';
  if (!isChromium) withoutBrands();
  vi.spyOn(HTMLImageElement.prototype, 'complete', 'get').mockReturnValue(false);
  onTestFinished(() => void vi.restoreAllMocks());
  const pictures = (...keys: string[]) => (
    <View>
      {keys.map((key) => (
        <Image key={key} source={{ uri }} alt={key} />
      ))}
    </View>
  );
  const screen = await render(pictures('a', 'b', 'c'));
  const [a, b, c] = screen.container.querySelectorAll('img');
  await screen.rerender(pictures('c', 'a'));
  await expect.poll(() => b?.isConnected).toBe(false);
  await Promise.resolve();
  expect(b?.hasAttribute('src')).toBe(!isChromium);
  expect([a, c].map((image) => image?.getAttribute('src'))).toEqual([uri, uri]);
});

/** Only Chromium tells its brands. */
function withoutBrands() {
  const brands = Object.getOwnPropertyDescriptor(Navigator.prototype, 'userAgentData');
  Reflect.deleteProperty(Navigator.prototype, 'userAgentData');
  onTestFinished(() => void Object.defineProperty(Navigator.prototype, 'userAgentData', brands ?? {}));
}

test('the size of a picture is known, or its failure', async () => {
  expect(await Image.getSize(drawing('red'))).toEqual({ width: 60, height: 30 });
  await expect(Image.getSize('data:image/png;base64,AAAA')).rejects.toThrow('Failed to load');
});
