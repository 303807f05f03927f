/** What the app does whenever screens open or close, also by the browser's "back". */
import { Navigation } from '@platform/navigation/navigation';
import { Appearance } from 'react-native';
import { Events, Screens } from '@/constants';
import { DeviceEvents } from '@/utils/device_events';
import { defaultOptions, getThemeFromState, loginAnimationOptions } from './navigation_options';
import { NavigationStoreSingleton } from './navigation_store';
import { appearanceControlledScreens, setNavigatorStyles } from './navigator_styles';

let listeners: { remove(): void }[] = [];

/** Replaces the listeners of an earlier call. */
export function registerNavigationListeners(): void {
  for (const listener of listeners) listener.remove();
  listeners = [
    Navigation.on('command', () => DeviceEvents.emit(Events.TAB_BAR_VISIBLE, isTabBarVisible())),
    Appearance.addChangeListener(followAppearance),
  ];
}

/** Sets whether the screens may turn to landscape: only those of a tablet do. */
export function setScreensOrientation(isTablet: boolean): void {
  const options = defaultOptions(isTablet);
  Navigation.setDefaultOptions(options);
  for (const id of NavigationStoreSingleton.getScreensInStack()) {
    Navigation.mergeOptions(id, { orientation: options.orientation });
  }
}

/** A modal leaves the tab bar visible: on a tablet there would be an empty strip beside it. */
function isTabBarVisible() {
  const screens = NavigationStoreSingleton.getScreensInStack();
  const aboveHome = screens[screens.indexOf(Screens.HOME) - 1];
  return !aboveHome || NavigationStoreSingleton.getModalsInStack().includes(aboveHome);
}

/** When the device turns dark or light, the screens for signing in do so too. */
function followAppearance() {
  const screens = NavigationStoreSingleton.getScreensInStack();
  if (!screens.includes(Screens.SERVER) && !screens.includes(Screens.ONBOARDING)) return;
  const theme = getThemeFromState();
  for (const id of screens.filter((screen) => appearanceControlledScreens.has(screen))) {
    Navigation.updateProps(id, { theme });
    setNavigatorStyles(id, theme, loginAnimationOptions());
  }
}
