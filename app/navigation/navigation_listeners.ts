/** What the app does whenever screens open or close, also by the browser's "back". */
import { Navigation } from '@platform/navigation/navigation';
import type { Command } from '@platform/navigation/navigation_events';
import { Appearance } from 'react-native';
import { Events, Screens } from '@/constants';
import { DeviceEvents } from '@/utils/device_events';
import { defaultOptions, getThemeFromState, loginAnimationOptions } from './navigation_options';
import { NavigationStoreSingleton } from './navigation_store';
import { appearanceControlledScreens, setNavigatorStyles } from './navigator_styles';

let listeners: { remove(): void }[] = [];

/** Keeps `NavigationStoreSingleton` up to date with the open screens. Replaces the listeners of an earlier call. */
export function registerNavigationListeners(): void {
  for (const listener of listeners) listener.remove();
  listeners = [
    Navigation.on('command', (command) => {
      follow(command);
      if (NavigationStoreSingleton.getVisibleScreen() === Screens.HOME) showTabBar();
    }),
    Navigation.on('willAppear', ({ componentId }) => {
      if (componentId === Screens.HOME) showTabBar();
    }),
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

function follow({ name, id }: Command) {
  const store = NavigationStoreSingleton;
  if (name === 'setRoot' || name === 'popToRoot') {
    store.clearScreensFromStack();
    store.addScreenToStack(id);
  } else if (name === 'push') store.addScreenToStack(id);
  else if (name === 'pop') store.removeScreenFromStack(id);
  else if (name === 'showModal') store.addModalToStack(id);
  else if (name === 'popTo') store.popTo(id);
  else if (name === 'dismissModal') store.removeModalFromStack(id);
}

const showTabBar = () => DeviceEvents.emit(Events.TAB_BAR_VISIBLE, true);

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
