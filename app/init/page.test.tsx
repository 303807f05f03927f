import './page.css';
import { NavigationRoot } from '@platform/navigation/NavigationRoot';
import { Navigation } from '@platform/navigation/navigation';
import { registerComponent } from '@platform/navigation/screen_registry';
import { TopBar } from '@platform/navigation/TopBar';
import { SnapSheet } from '@platform/react_native/SnapSheet';
import { createRef } from 'react';
import { IntlProvider } from 'react-intl';
import { ActivityIndicator, ScrollView, type ScrollViewInstance, Switch, Text, TextInput, View } from 'react-native';
import { afterEach, beforeEach, describe, expect, onTestFinished, test } from 'vitest';
import { cdp, page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { PostPriorityLabel } from '@/components/post/PostPriorityLabel';
import { AnimatedNumber } from '@/components/post/reaction/AnimatedNumber';
import { Toast } from '@/components/Toast';
import { ProfileStatus } from '@/components/user/ProfileStatus';
import { Preferences } from '@/constants';
import { clearGround, colouredText, fieldFrame } from '@/utils/theme/color';

const wish = (features: Record<string, string>) =>
  cdp().send('Emulation.setEmulatedMedia', {
    features: Object.entries(features).map(([name, value]) => ({ name, value })),
  });
afterEach(() => wish({}));

describe('for somebody who has asked for less movement', () => {
  beforeEach(() => wish({ 'prefers-reduced-motion': 'reduce' }));

  test('a change can be measured at once', async () => {
    const boxOf = (height: number) => (
      <>
        <div style={{ height }} />
        <div style={{ height, transition: 'height 300ms 700ms' }} />
      </>
    );
    const { container, rerender } = await render(boxOf(100));
    const heights = () => Array.from(container.children, ({ clientHeight }) => clientHeight);
    expect(heights()).toEqual([100, 100]);
    await rerender(boxOf(200));
    expect(heights()).toEqual([200, 200]);
  });

  test('sheets, lists and digits are in their place at once', async () => {
    const list = createRef<ScrollViewInstance>();
    const drawn = (count: number) => (
      <View style={{ height: 600 }}>
        <ScrollView ref={list}>
          <View style={{ height: 3000 }} />
        </ScrollView>
        <AnimatedNumber animateToNumber={count} />
        <SnapSheet
          snapPoints={[1, 300]}
          initialIndex={1}
          spring={{ mass: 0.3, stiffness: 121.6, restDisplacementThreshold: 0.3 }}
          backdropOpacity={0.6}
          closeLabel="Close"
          onMoveStart={() => {}}
          onRest={() => {}}
        >
          <View />
        </SnapSheet>
      </View>
    );
    const { rerender } = await render(drawn(1));
    await rerender(drawn(2));
    list.current?.scrollTo({ y: 1000 });
    expect(document.getAnimations().map((one) => one.effect?.getComputedTiming().duration)).toEqual([]);
    expect(list.current).toHaveProperty('scrollTop', 1000);
  });
});

test('with a forced look, switches and alerts have an edge', async () => {
  const { container } = await render(
    <>
      <Switch />
      <div role="alertdialog">
        <View />
      </div>
    </>,
  );
  const edges = () =>
    Array.from(
      container.children,
      ({ firstElementChild }) => firstElementChild && getComputedStyle(firstElementChild),
    ).map((style) => style?.outlineStyle);
  expect(edges()).toEqual(['none', 'none']);
  await wish({ 'forced-colors': 'active' });
  expect(edges()).toEqual(['solid', 'solid']);
});

test('with a forced look, a bar and the card of a modal have an edge, too', async () => {
  onTestFinished(() => page.viewport(390, 844));
  onTestFinished(() => Navigation.reset());
  await page.viewport(1024, 768);
  for (const name of ['home', 'modal']) registerComponent(name, () => () => <Toast message={name} />);
  const screen = await render(<NavigationRoot />);
  await Navigation.setRoot({ name: 'home' });
  await Navigation.showModal({ name: 'modal', options: { modalPresentationStyle: 'pageSheet' } });
  await expect.element(screen.getByText('modal')).toBeInTheDocument();
  const card = screen.getByTestId('modal').element().firstElementChild;
  const bar = screen.getByText('modal').element().parentElement;
  const edges = () => [card, bar].map((one) => one && getComputedStyle(one).outline);
  expect(edges()).toEqual(Array(2).fill('rgba(0, 0, 0, 0) solid 1px'));
  await wish({ 'forced-colors': 'active', 'prefers-color-scheme': 'light' });
  expect(edges()).toEqual(Array(2).fill('rgb(0, 0, 0) solid 1px'));
});

test('the drawings of a forced look have the colour of its texts', async () => {
  await wish({ 'forced-colors': 'active', 'prefers-color-scheme': 'light' });
  const { container } = await render(
    <>
      <Text style={{ color: '#fff' }}>text</Text>
      <TopBar screenId="" canGoBack options={{ backButton: { color: '#fff' } }} />
      <ActivityIndicator color="#fff" />
    </>,
  );
  const text = getComputedStyle(container.children[0] ?? container).color;
  const strokes = Array.from(container.querySelectorAll('path, circle'), (line) => getComputedStyle(line).stroke);
  expect([text, ...strokes]).toEqual(Array(4).fill('rgb(0, 0, 0)'));
});

test('coloured texts are nearer to plain ones for somebody who has asked for more contrast', async () => {
  const { container } = await render(<Text style={{ color: colouredText('#00ff00', '#ff0000') }}>text</Text>);
  const ink = () => getComputedStyle(container.children[0] ?? container).color;
  expect(ink()).toBe('color(srgb 0 1 0)');
  await wish({ 'prefers-contrast': 'more' });
  expect(ink()).toBe('color(srgb 0.6 0.4 0)');
});

test('for somebody who has asked for more contrast, signs and labels stand out from their ground', async () => {
  const { container } = await render(
    <IntlProvider locale="en">
      <PostPriorityLabel label="important" />
      <ProfileStatus status="online" statusSize={14} />
      <ProfileStatus status="offline" statusSize={14} statusStyle={{ backgroundColor: clearGround('#000', '#fff') }} />
    </IntlProvider>,
  );
  const contrasts = () =>
    Array.from(container.children, (element) => {
      const ink = getComputedStyle(element.lastElementChild ?? element).color;
      const [pale = 0, dark = 0] = [ink, getComputedStyle(element).backgroundColor].map(lightOf).sort().reverse();
      return (pale + 0.05) / (dark + 0.05);
    });
  expect(contrasts().map((contrast) => contrast < 4)).toEqual([true, true, false]);
  await wish({ 'prefers-contrast': 'more' });
  expect(Math.min(...contrasts())).toBeGreaterThan(4.5);
});

/** The luminance by which contrasts are reckoned, from 0 to 1. */
function lightOf(color: string): number {
  const canvas = new OffscreenCanvas(1, 1).getContext('2d');
  if (!canvas) return Number.NaN;
  canvas.fillStyle = color;
  canvas.fillRect(0, 0, 1, 1);
  const [red = 0, green = 0, blue = 0] = Array.from(
    canvas.getImageData(0, 0, 1, 1).data,
    (part) => (part / 255) ** 2.2,
  );
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

test('for somebody who has asked for more contrast, no text is paler than a quiet one, and fields have clear frames', async () => {
  const inks = ['rgba(63,67,80,0.3)', 'rgba(63,67,80,0.8)'];
  const { container } = await render(
    <>
      {inks.map((color) => (
        <Text key={color} style={{ color }}>
          text
        </Text>
      ))}
      <TextInput placeholder="hint" placeholderTextColor={inks[0]} style={{ color: inks[1] }} />
      <View style={{ borderColor: fieldFrame(Preferences.THEMES.denim.centerChannelColor), borderWidth: 1 }} />
    </>,
  );
  const looks = () => {
    const [pale, dark, field, frame] = Array.from(container.children, (element) => getComputedStyle(element));
    const hint = getComputedStyle(container.children[2] ?? container, '::placeholder');
    const shades = [pale, dark, field, hint].map(
      (style) => /[\d.]+(?=\)$)/.exec(style?.webkitTextFillColor ?? '')?.[0],
    );
    return [...shades, frame?.borderTopColor];
  };
  expect(looks()).toEqual(['0.3', '0.8', '0.8', '0.3', 'rgba(63, 67, 80, 0.16)']);
  await wish({ 'prefers-contrast': 'more' });
  expect(looks()).toEqual(['0.76', '0.8', '0.8', '0.76', 'rgb(128, 128, 128)']);
});
