/** The look and the animations that screens have unless they set their own. */
import {
  type BrowserLook,
  mergeOptions,
  type Presentation,
  type ScreenOptions,
  type TopBarButton,
} from '@platform/navigation/screen_options';
import { Platform } from '@platform/react_native/platform';
import { getPageLanguage } from '@platform/text/texts';
import type { Theme } from '@/constants/preferences';
import { SCREENS_ON_SIDEBAR } from '@/constants/screens';
import { getLocalizedMessage, t } from '@/i18n/messages';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { changeOpacity, isDark } from '@/utils/theme/color';
import { getImageSourceSync } from '@/utils/theme/icon_font';
import { getDefaultThemeByAppearance } from '@/utils/theme/theme';

const CLOSE_SIZE = 24;

export const allOrientations = ['sensor', 'sensorLandscape', 'sensorPortrait', 'landscape', 'portrait'];
export const portraitOrientation = ['portrait'];

/** The theme for code outside of the screens. */
export const getThemeFromState = (): Theme => EphemeralStoreSingleton.theme ?? getDefaultThemeByAppearance();

export const defaultOptions = (isTablet: boolean): ScreenOptions => ({
  animations: { setRoot: { fade: 300 } },
  orientation: isTablet ? allOrientations : portraitOrientation,
  topBar: {
    title: { fontFamily: 'var(--heading-font), OpenSans-SemiBold, System', fontSize: 18, fontWeight: '600' },
    subtitle: { fontFamily: 'OpenSans, System', fontSize: 12, fontWeight: '400' },
  },
});

export const screenOptions = (title: string, theme: Theme): ScreenOptions => ({
  ...onSidebar(theme),
  topBar: {
    visible: true,
    background: { color: theme.sidebarBg },
    title: { text: title, color: theme.sidebarHeaderTextColor },
    backButton: { color: theme.sidebarHeaderTextColor, testID: 'screen.back.button' },
  },
});

export const modalOptions = (title: string, theme: Theme): ScreenOptions =>
  mergeOptions(screenOptions(title, theme), {
    modalPresentationStyle: Platform.select<Presentation>({ ios: 'pageSheet', android: 'none' }),
    topBar: { leftButtonColor: theme.sidebarHeaderTextColor, rightButtonColor: theme.sidebarHeaderTextColor },
  });

/** For a modal that leaves the screen below it visible. */
export const overContextOptions = (): ScreenOptions => ({
  modalPresentationStyle: 'overCurrentContext',
  backgroundColor: 'transparent',
  topBar: { visible: false, height: 0 },
  animations: {
    showModal: { fade: 250 },
    dismissModal: Platform.select({ ios: { enabled: false }, android: { fade: 250 } }),
  },
});

/** With `closeButtonId` the sheet is a window with a title. Without it, it covers the screen and animates itself. */
export function bottomSheetModalOptions(theme: Theme, closeButtonId?: string): ScreenOptions {
  if (!closeButtonId) {
    return {
      animations: { showModal: { enabled: false }, dismissModal: { enabled: false } },
      modalPresentationStyle: Platform.select<Presentation>({ ios: 'overFullScreen', android: 'overCurrentContext' }),
      statusBar: { backgroundColor: theme.sidebarBg },
    };
  }
  return {
    modalPresentationStyle: 'formSheet',
    topBar: {
      background: { color: theme.centerChannelBg },
      leftButtonColor: changeOpacity(theme.centerChannelColor, 0.56),
      leftButtons: [closeButton(closeButtonId, theme.centerChannelColor)],
      title: { color: theme.centerChannelColor },
    },
  };
}

/** For the screens by which a person adds a server and signs in. */
export function loginAnimationOptions(): ScreenOptions {
  const { centerChannelBg, centerChannelColor } = getThemeFromState();
  const buttonColor = changeOpacity(centerChannelColor, 0.56);
  return {
    backgroundColor: centerChannelBg,
    topBar: {
      visible: true,
      drawBehind: true,
      background: { color: 'transparent' },
      backButton: { color: buttonColor },
      leftButtonColor: buttonColor,
    },
    animations: { push: { fade: 150 }, pop: { fade: 100 } },
  };
}

export const rootOptions = (screen: string, theme: Theme): ScreenOptions => ({
  ...onSidebar(theme),
  backgroundColor: backgroundOf(screen, theme),
  topBar: {
    visible: false,
    height: 0,
    background: { color: theme.sidebarBg },
    backButton: { color: theme.sidebarHeaderTextColor },
  },
});

/** The colour that a screen has until it has drawn itself. */
export const backgroundOf = (screen: string, { centerChannelBg, sidebarBg }: Theme) =>
  SCREENS_ON_SIDEBAR.has(screen) ? sidebarBg : centerChannelBg;

/** The cross that closes a modal. `id` must begin with "close-". */
export const closeButton = (id: string, color: string): TopBarButton => ({
  id,
  accessibilityLabel: getLocalizedMessage(getPageLanguage(), t('channel_info.close'), 'Close'),
  icon: getImageSourceSync('close', CLOSE_SIZE, color),
  testID: `${id.replace('close-', 'close.').replaceAll('-', '_')}.button`,
});

/** How the browser draws its own parts of the page, beside what the theme colours. */
export const browserLook = ({ buttonBg, centerChannelBg }: Theme): BrowserLook => ({
  colorScheme: isDark(centerChannelBg) ? 'dark' : 'light',
  focusColor: buttonBg,
});

const onSidebar = (theme: Theme): ScreenOptions => ({
  backgroundColor: theme.centerChannelBg,
  browserLook: browserLook(theme),
  statusBar: { backgroundColor: theme.sidebarBg },
});
