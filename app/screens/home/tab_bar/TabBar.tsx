import type { TabBarProps } from '@platform/navigation/Tabs';
import { useEffect, useState } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, View } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { Events, Navigation, Screens } from '@/constants';
import type { GlyphName } from '@/constants/glyphs';
import { BOTTOM_TAB_HEIGHT, BOTTOM_TAB_ICON_SIZE } from '@/constants/view';
import { useSafeAreaInsets, useWindowDimensions } from '@/hooks/device';
import { t } from '@/i18n/messages';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { DeviceEvents } from '@/utils/device_events';
import { changeOpacity } from '@/utils/theme/color';
import { AccountIcon } from './AccountIcon';
import { HomeIcon } from './HomeIcon';

const GLYPHS: Partial<Record<string, GlyphName>> = {
  [Screens.SEARCH]: 'magnify',
  [Screens.MENTIONS]: 'at',
  [Screens.SAVED_MESSAGES]: 'bookmark-outline',
};

/** The bar with the home screen's tabs. It moves out of sight while another screen covers them. */
export function TabBar({ state, descriptors, navigation }: TabBarProps) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  const { bottom } = useSafeAreaInsets();
  const { width } = useWindowDimensions();
  const isVisible = useVisibility();
  useTabRequests({ state, navigation });

  const tabWidth = width / state.routes.length;
  const height = BOTTOM_TAB_HEIGHT + bottom;
  const offset = isVisible ? 0 : height;
  return (
    <View
      role="navigation"
      aria-label={formatMessage({ id: t('tab_bar.name'), defaultMessage: 'Main menu' })}
      style={[
        styles.bar,
        { height, paddingBottom: bottom, transform: `translateY(${offset}px)` },
        { transitionDuration: isVisible ? '200ms' : '150ms' },
      ]}
      testID="tab_bar"
    >
      <View
        style={[
          styles.strip,
          { transform: `translateX(${state.index * tabWidth}px)`, width: tabWidth - 2 * STRIP_EDGE },
        ]}
      >
        <View style={styles.indicator} />
      </View>
      {state.routes.map(({ key, name }, index) => {
        const isFocused = index === state.index;
        const press = () => {
          const direction = directionTo(index, state);
          const event = navigation.emit({ type: 'tabPress', target: key, canPreventDefault: true });
          DeviceEvents.emit('tabPress');
          if (!isFocused && !event.defaultPrevented) navigation.navigate(name, { direction });
        };
        const { tabBarAccessibilityLabel: label, tabBarButtonTestID } = descriptors[key]?.options ?? {};
        return (
          <Pressable
            key={key}
            role="button"
            aria-current={isFocused}
            aria-label={name === Screens.HOME ? undefined : label} // `HomeIcon` has its own label
            onPress={press}
            onLongPress={() => navigation.emit({ type: 'tabLongPress', target: key })}
            style={dimsOnPress(styles.tab)}
            testID={tabBarButtonTestID}
          >
            <TabIcon name={name} label={label} isFocused={isFocused} />
          </Pressable>
        );
      })}
    </View>
  );
}

function TabIcon({ name, label, isFocused }: { name: string; label?: string; isFocused: boolean }) {
  const { buttonBg, centerChannelColor } = useTheme();
  const color = isFocused ? buttonBg : changeOpacity(centerChannelColor, 0.48);
  if (name === Screens.HOME) return <HomeIcon label={label} isFocused={isFocused} color={color} />;
  if (name === Screens.ACCOUNT) return <AccountIcon color={color} />;
  const glyph = GLYPHS[name];
  return glyph && <GlimmarkIcon name={glyph} size={BOTTOM_TAB_ICON_SIZE} color={color} />;
}

/** Whether the bar shows. It does until a `TAB_BAR_VISIBLE` event says otherwise. */
function useVisibility(): boolean {
  const [isVisible, setVisible] = useState(true);
  useEffect(() => {
    const subscription = DeviceEvents.addListener(Events.TAB_BAR_VISIBLE, setVisible);
    return () => subscription.remove();
  }, []);
  return isVisible;
}

/** Opens a tab when an event asks for it, and tells `NavigationStoreSingleton` which one is open. */
function useTabRequests({ state, navigation }: Pick<TabBarProps, 'state' | 'navigation'>) {
  const shown = state.routes[state.index]?.name ?? Screens.HOME;
  useEffect(() => NavigationStoreSingleton.setVisibleTab(shown), [shown]);

  useEffect(() => {
    const subscriptions = [
      DeviceEvents.addListener(Navigation.NAVIGATION_HOME, () => navigation.navigate(Screens.HOME)),
      DeviceEvents.addListener(Navigation.NAVIGATE_TO_TAB, ({ screen, params }) => {
        const index = state.routes.findIndex(({ name }) => name === screen);
        const target = state.routes[index]?.key;
        if (!target) return;
        const event = navigation.emit({ type: 'tabPress', target, canPreventDefault: true });
        // Also for the tab that is open, since the parameters may be new.
        if (!event.defaultPrevented) {
          navigation.navigate(screen, { direction: directionTo(index, state), ...params });
        }
      }),
    ];
    return () => {
      for (const subscription of subscriptions) subscription.remove();
    };
  }, [state, navigation]);
}

/** The side from which a tab slides in. */
const directionTo = (index: number, state: TabBarProps['state']) => (state.index < index ? 'right' : 'left');

const STRIP_EDGE = 10;
const MOVE_MS = 150;

const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, centerChannelBg, centerChannelColor }) => ({
  bar: {
    backgroundColor: centerChannelBg,
    borderTopColor: changeOpacity(centerChannelColor, 0.08),
    borderTopWidth: 0.5,
    boxShadow: '0 -0.5px 4px rgba(61, 60, 64, 0.08)',
    flexDirection: 'row',
    left: 0,
    position: 'absolute',
    right: 0,
    top: '100%',
    transitionProperty: 'transform',
  },
  strip: {
    alignItems: 'center',
    left: STRIP_EDGE,
    position: 'absolute',
    top: 0,
    transitionDuration: `${MOVE_MS}ms`,
    transitionProperty: 'transform',
  },
  indicator: {
    backgroundColor: buttonBg,
    borderBottomLeftRadius: 4,
    borderBottomRightRadius: 4,
    height: 4,
    width: 48,
  },
  tab: { alignItems: 'center', flex: 1, justifyContent: 'center' },
}));
