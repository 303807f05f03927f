import { Navigation } from '@platform/navigation/navigation';
import { mergeOptions, type ScreenOptions } from '@platform/navigation/screen_options';
import { Screens } from '@/constants';
import type { Theme } from '@/constants/preferences';
import {
  MODAL_SCREENS_WITHOUT_BACK,
  SCREENS_AS_BOTTOM_SHEET,
  SCREENS_WITH_TRANSPARENT_BACKGROUND,
} from '@/constants/screens';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { changeOpacity } from '@/utils/theme/color';
import { backgroundOf, browserLook } from './navigation_options';
import { NavigationStoreSingleton } from './navigation_store';

/** Screens that are light or dark as the device is, not as the user has chosen. */
export const appearanceControlledScreens: ReadonlySet<string> = new Set([
  Screens.ONBOARDING,
  Screens.SERVER,
  Screens.LOGIN,
  Screens.FORGOT_PASSWORD,
  Screens.MFA,
  Screens.SSO,
  Screens.REVIEW_APP,
  Screens.SHARE_FEEDBACK,
]);

/** Makes a theme the current one, and draws the bars of all open screens in it. */
export function updateThemeIfNeeded(theme: Theme, { force = false }: { force?: boolean } = {}): void {
  if (!force && isSame(theme, EphemeralStoreSingleton.theme)) return;
  EphemeralStoreSingleton.theme = theme;
  requestAnimationFrame(() => setNavigationStackStyles(theme)); // after the screens themselves were drawn
}

export function setNavigationStackStyles(theme: Theme): void {
  for (const id of NavigationStoreSingleton.getScreensInStack()) {
    if (!appearanceControlledScreens.has(id)) setNavigatorStyles(id, theme);
  }
}

/** Colours the bars of one open screen. `extra` overrides these options. */
export function setNavigatorStyles(screenId: string, theme: Theme, extra: ScreenOptions = {}): void {
  const options: ScreenOptions = {
    topBar: SCREENS_AS_BOTTOM_SHEET.has(screenId) ? sheetBar(theme) : screenBar(screenId, theme),
    browserLook: browserLook(theme),
    statusBar: { backgroundColor: theme.sidebarBg },
    backgroundColor: isSeeThrough(screenId) ? undefined : backgroundOf(screenId, theme),
  };
  Navigation.mergeOptions(screenId, mergeOptions(options, extra));
}

const screenBar = (screenId: string, { sidebarBg, sidebarHeaderTextColor }: Theme): ScreenOptions['topBar'] => ({
  background: { color: sidebarBg },
  title: { color: sidebarHeaderTextColor },
  leftButtonColor: sidebarHeaderTextColor,
  rightButtonColor: sidebarHeaderTextColor,
  backButton: MODAL_SCREENS_WITHOUT_BACK.has(screenId) ? undefined : { color: sidebarHeaderTextColor },
});

const sheetBar = ({ centerChannelBg, centerChannelColor }: Theme): ScreenOptions['topBar'] => ({
  background: { color: centerChannelBg },
  title: { color: centerChannelColor },
  leftButtonColor: changeOpacity(centerChannelColor, 0.56),
});

const isSeeThrough = (screenId: string) =>
  SCREENS_AS_BOTTOM_SHEET.has(screenId) || SCREENS_WITH_TRANSPARENT_BACKGROUND.has(screenId);

const isSame = (theme: Theme, other: Theme | undefined) =>
  other !== undefined &&
  Object.keys({ ...theme, ...other }).every((key) => theme[key as keyof Theme] === other[key as keyof Theme]);
