import { Platform } from '@platform/react_native/platform';
import { platformText } from '@platform/text/texts';
import { type CSSProperties, Suspense, useState, useSyncExternalStore } from 'react';
import { Pressable, type PressableStateCallbackType, StyleSheet, Text, View } from 'react-native';
import { Navigation, navigationView } from './navigation';
import type { BarText, TopBarButton, TopBarOptions } from './screen_options';
import { screenComponent } from './screen_registry';

interface Props {
  screenId: string;
  options: TopBarOptions;
  canGoBack: boolean;
}

/** The strip with title and buttons above a screen. */
export function TopBar({ screenId, options, canGoBack }: Props) {
  const { background, backButton, leftButtons = [], rightButtons = [], title, subtitle } = options;
  const hasBack = canGoBack && backButton?.visible !== false && !leftButtons.length;
  const isIos = Platform.OS === 'ios';
  return (
    <div style={{ ...bar, backgroundColor: background?.color, position: options.drawBehind ? 'absolute' : 'relative' }}>
      <View style={[styles.row, { minHeight: options.height || HEIGHT }]}>
        <View style={[styles.side, isIos && styles.evenSide]}>
          {hasBack && <BackButton screenId={screenId} options={backButton} />}
          {leftButtons.map((button) => (
            <BarButton key={button.id} screenId={screenId} button={button} color={options.leftButtonColor} />
          ))}
        </View>
        <View style={[styles.titles, isIos && styles.centred]}>
          {Boolean(title?.text) && (
            <Text accessibilityRole="header" numberOfLines={2} style={[styles.title, looks(title)]}>
              {title?.text}
            </Text>
          )}
          {Boolean(subtitle?.text) && (
            <Text numberOfLines={1} style={[styles.subtitle, looks(subtitle)]}>
              {subtitle?.text}
            </Text>
          )}
        </View>
        <View style={[styles.side, styles.right, isIos && styles.evenSide]}>
          {rightButtons.map((button) => (
            <BarButton key={button.id} screenId={screenId} button={button} color={options.rightButtonColor} />
          ))}
        </View>
      </View>
    </div>
  );
}

/** How much an overlay has to leave free for the visible screen's bar, beside the system's own. */
export function useTopBarHeight(): number {
  const { screens } = useSyncExternalStore(navigationView.watch, navigationView.display);
  const top = screens.findLast(({ phase }) => phase === 'entering' || phase === 'open');
  const { visible = false, height } = top?.options.topBar ?? {};
  return visible ? (height ?? HEIGHT) : 0;
}

function BackButton({ screenId, options = {} }: { screenId: string; options?: TopBarOptions['backButton'] }) {
  const press = () => Navigation.pop(screenId).catch(() => {}); // fails when the screen is leaving already
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={platformText('platform.back')}
      testID={options.testID}
      onPress={press}
      style={(state) => [dimsOnPress(state), { color: options.color ?? '#000' }]}
    >
      <svg
        aria-hidden="true"
        width="24"
        height="24"
        viewBox="0 0 24 24"
        fill="none"
        stroke="currentColor"
        strokeWidth="2"
      >
        <path d={Platform.OS === 'ios' ? 'M15 4l-8 8 8 8' : 'M20 12H5M11 5l-7 7 7 7'} />
      </svg>
    </Pressable>
  );
}

function BarButton({ screenId, button, color }: { screenId: string; button: TopBarButton; color?: string }) {
  const { id, icon, text, component, testID, enabled = true, disabledColor } = button;
  if (component) return <BarComponent name={component.name} props={component.passProps} />;
  const shade = (enabled ? undefined : disabledColor) ?? button.color ?? color ?? icon?.color;
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={button.accessibilityLabel ?? text ?? id.replaceAll(/[-_.]/g, ' ')}
      testID={testID}
      disabled={!enabled}
      onPress={() => navigationView.pressButton(screenId, id)}
      style={dimsOnPress}
    >
      {icon ? (
        <Text style={{ color: shade, fontFamily: icon.fontFamily, fontSize: `${icon.size}px` }}>{icon.glyph}</Text>
      ) : (
        <Text style={[styles.label, looks(button), { color: shade }]}>{text}</Text>
      )}
    </Pressable>
  );
}

function BarComponent({ name, props }: { name: string; props?: object }) {
  const [Component] = useState(() => screenComponent(name));
  return (
    <Suspense fallback={null}>
      <Component {...props} />
    </Suspense>
  );
}

const dimsOnPress = ({ pressed }: PressableStateCallbackType) => [styles.button, pressed && styles.pressed];

const looks = ({ color, fontFamily, fontSize, fontWeight }: BarText = {}) => ({
  ...(color && { color }),
  ...(fontFamily && { fontFamily }),
  // Grows with the chosen text size up to a width that leaves room for a title beside its buttons.
  ...(fontSize && { fontSize: `min(${fontSize / 16}rem, ${fontSize * 0.35}vw)` }),
  ...(fontWeight && { fontWeight: fontWeight as '600' }),
});

const HEIGHT = Platform.select({ ios: 44, android: 56 });

const bar: CSSProperties = {
  flexShrink: 0,
  left: 0,
  paddingTop: 'env(safe-area-inset-top)',
  right: 0,
  top: 0,
  zIndex: 1,
};

const styles = StyleSheet.create({
  row: { alignItems: 'center', flexDirection: 'row', paddingHorizontal: 4 },
  side: { alignItems: 'center', flexDirection: 'row', minWidth: 12 },
  evenSide: { flexBasis: 0, flexGrow: 1, minWidth: 'auto' },
  right: { justifyContent: 'flex-end' },
  titles: {
    alignItems: 'flex-start',
    flexGrow: 1,
    flexShrink: 1,
    justifyContent: 'center',
    paddingHorizontal: 8,
    paddingVertical: 6,
  },
  centred: { alignItems: 'center', flexGrow: 0 },
  // Without the padding, whatever reaches beyond the heading font's line would be cut off: the dots of an "Ü", parts of
  // Persian letters.
  title: {
    fontSize: 18,
    fontWeight: '600',
    hyphens: 'auto',
    lineHeight: '1.25em',
    marginVertical: -4,
    paddingVertical: 4,
  },
  subtitle: { fontSize: 12 },
  button: { alignItems: 'center', justifyContent: 'center', minHeight: 44, minWidth: 44, paddingHorizontal: 8 },
  pressed: { opacity: 0.5 },
  label: { fontSize: 16, fontWeight: '600' },
});
