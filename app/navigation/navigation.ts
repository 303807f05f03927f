/** Opens and closes screens. Their names are those in `Screens`, and also their ids. None of these functions fails. */
import { Navigation, navigationView, type OpenScreen } from '@platform/navigation/navigation';
import { fillsWindow, mergeOptions, type ScreenOptions, type TopBarButton } from '@platform/navigation/screen_options';
import type { ComponentType, ReactNode } from 'react';
import { Events, Screens } from '@/constants';
import type { Theme } from '@/constants/preferences';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { AppCallResponse, AppContext, AppForm } from '@/types/app';
import { isTablet } from '@/utils/device';
import { DeviceEvents } from '@/utils/device_events';
import { emptyFunction } from '@/utils/general';
import { logError } from '@/utils/log';
import {
  bottomSheetModalOptions,
  closeButton,
  getThemeFromState,
  modalOptions,
  overContextOptions,
  screenOptions,
} from './navigation_options';
import { NavigationStoreSingleton } from './navigation_store';
import type { Opening, ScreenFor, ScreenName, ScreenProps } from './screen_props';

const CLOSE_FIND_CHANNELS = 'close-find-channels';
const TAKES_ALL_TOUCHES: ScreenOptions = { overlay: { interceptTouchOutside: true } };

interface BottomSheetOptions {
  title: string;
  renderContent: () => ReactNode;
  footerComponent?: ComponentType;
  snapPoints: readonly (string | number)[];
  initialSnapIndex?: number;
  theme: Theme;
  closeButtonId: string;
}

interface ScreenAsBottomSheet<Name extends ScreenName> {
  closeButtonId: string;
  screen: Name;
  theme: Theme;
  title: string;
  props: ScreenProps[Name];
}

// Showing.

/** Opens a screen on the visible stack. */
export async function goToScreen<Name extends ScreenName>(
  name: Name,
  title: string,
  ...[{ passProps, options = {} } = {}]: Opening<Name>
) {
  if (!NavigationStoreSingleton.getVisibleScreen()) {
    logError('Trying to go to screen without any screen on the navigation store');
    return;
  }
  const look = mergeOptions(screenOptions(title, getThemeFromState()), options);
  await Navigation.push({ name, props: passProps, options: look });
}

/** Opens a screen in a stack of its own, unless it's the visible modal. */
export async function showModal<Name extends ScreenName>(
  name: Name,
  title: string,
  ...[{ passProps, options = {} } = {}]: Opening<Name>
) {
  if (NavigationStoreSingleton.getVisibleModal() === name) return;
  const look = mergeOptions(modalOptions(title, getThemeFromState()), options);
  await Navigation.showModal({ name, props: { ...passProps, isModal: true }, options: look });
}

/**
 * Opens a form from a server, unless the person has switched to another one: a modal belongs to the active server,
 * which would get the input.
 */
export async function showModalOfServer<Name extends ScreenName>(
  serverUrl: string,
  name: Name,
  { title, passProps }: { title: string; passProps: ScreenProps[Name] },
) {
  const active = await DatabaseManagerSingleton.getActiveServerUrl();
  if (!active || active === serverUrl) await showModal<ScreenName>(name, title, { passProps });
}

export const showModalOverCurrentContext = <Name extends ScreenName>(
  name: Name,
  ...[{ passProps, options = {} } = {}]: Opening<Name>
) => showModal<ScreenName>(name, '', { passProps, options: mergeOptions(overContextOptions(), options) });

/** Opens a screen that has closed as it was opened before. */
export function reopenScreen({ key, name, options, props, stack }: OpenScreen) {
  const open = stack === key ? showModal : goToScreen;
  return open(name as ScreenName, options.topBar?.title?.text ?? '', { passProps: props, options });
}

/** Opens a screen above everything. Touches beside what it shows go to the screens below, unless the options say no. */
export async function showOverlay<Name extends ScreenName>(
  name: Name,
  ...[{ passProps, ...options } = {}]: Opening<Name, { options?: ScreenOptions; id?: string }>
) {
  await Navigation.showOverlay({ name, props: passProps, ...options });
}

export function bottomSheet({ title, theme, closeButtonId, initialSnapIndex = 1, ...content }: BottomSheetOptions) {
  const props = { initialSnapIndex, ...content };
  return openAsBottomSheet({ closeButtonId, screen: Screens.BOTTOM_SHEET, theme, title, props });
}

/** Opens a screen as a bottom sheet; on a tablet as a window, whose cross the screen handles under `closeButtonId`. */
export function openAsBottomSheet<Name extends ScreenName>(sheet: ScreenAsBottomSheet<Name>) {
  const { closeButtonId, screen, theme, title, props } = sheet;
  return isTablet()
    ? showModal<ScreenName>(screen, title, {
        passProps: { closeButtonId, ...props },
        options: bottomSheetModalOptions(theme, closeButtonId),
      })
    : showModalOverCurrentContext<ScreenName>(screen, {
        passProps: props,
        options: {
          ...bottomSheetModalOptions(theme),
          topBar: { title: { text: title } }, // unseen, but the dialog's name
        },
      });
}

export const findChannels = (title: string, theme: Theme) =>
  showModal(Screens.FIND_CHANNELS, title, {
    passProps: { closeButtonId: CLOSE_FIND_CHANNELS },
    options: { topBar: { leftButtons: [closeButton(CLOSE_FIND_CHANNELS, theme.sidebarHeaderTextColor)] } },
  });

export interface AppFormProps {
  /** The context of the call that returned the form. All calls of the form send it too. */
  context: AppContext;
  /** Shows the text with which the app accepts the form. */
  onSuccess: (response: AppCallResponse, message: string) => unknown;
}

export const showAppForm = (serverUrl: string, form: AppForm, { context, onSuccess }: AppFormProps) =>
  showModalOfServer(serverUrl, Screens.APPS_FORM, {
    title: form.title ?? '',
    passProps: { form, context, onSuccess },
  });

/** Opens the terms of service. They close only with the person's answer or the end of the session. */
export function openToS() {
  NavigationStoreSingleton.setToSOpen(true);
  return showOverlay(Screens.TERMS_OF_SERVICE, {
    options: { overlay: { interceptTouchOutside: true, needsAnswer: true } },
  });
}

export function closeToS() {
  NavigationStoreSingleton.setToSOpen(false);
  return dismissOverlay(Screens.TERMS_OF_SERVICE);
}

export const showReviewOverlay = (hasAskedBefore: boolean) =>
  showOverlay(Screens.REVIEW_APP, { passProps: { hasAskedBefore }, options: TAKES_ALL_TOUCHES });

export const showShareFeedbackOverlay = () => showOverlay(Screens.SHARE_FEEDBACK, { options: TAKES_ALL_TOUCHES });

// Closing.

/** Closes the modal that the screen `componentId` belongs to; by default the visible one. */
export async function dismissModal({ componentId, ...options }: ScreenOptions & { componentId?: string } = {}) {
  const id = componentId ?? NavigationStoreSingleton.getVisibleModal();
  if (id && NavigationStoreSingleton.hasModalsOpened())
    await Navigation.dismissModal({ id, options }).catch(emptyFunction);
}

export async function dismissAllModals() {
  try {
    for (const id of NavigationStoreSingleton.getModalsInStack()) {
      await Navigation.dismissModal({ id, options: { animations: { dismissModal: { enabled: false } } } });
    }
  } catch (error) {
    logError('error on dismissAllModals', error);
  }
}

export const dismissOverlay = (id: string) => Navigation.dismissOverlay(id).catch(emptyFunction);

export const dismissAllOverlays = () => Navigation.dismissAllOverlays().catch(emptyFunction);

/** Resolves when the sheet is closed. */
export async function dismissBottomSheet(name: string = Screens.BOTTOM_SHEET) {
  DeviceEvents.emit(Events.CLOSE_BOTTOM_SHEET);
  if (NavigationStoreSingleton.getScreensInStack().includes(name)) {
    await NavigationStoreSingleton.waitUntilScreensIsRemoved(name);
  }
}

/** Closes the screen, also if it was opened as a modal; by default the visible one, unless it's the first of its stack. */
export const popTopScreen = (id?: string) =>
  id && NavigationStoreSingleton.getModalsInStack().includes(id)
    ? dismissModal({ componentId: id })
    : Navigation.pop(id).catch(emptyFunction);

export const popToRoot = () => Navigation.popToRoot().catch(emptyFunction);

export async function dismissAllModalsAndPopToRoot() {
  await dismissAllModals();
  await dismissAllOverlays();
  await popToRoot();
}

/** Goes back to the screen and gives it the new props. If it isn't open, it opens. */
export async function dismissAllModalsAndPopToScreen<Name extends ScreenName>(
  name: Name,
  title: string,
  ...[{ passProps, options = {} } = {}]: Opening<Name>
) {
  await dismissAllModals();
  await dismissAllOverlays();
  if (!NavigationStoreSingleton.getScreensInStack().includes(name)) {
    await goToScreen<ScreenName>(name, title, { passProps, options });
    return;
  }
  const titled = title ? mergeOptions({ topBar: { title: { text: title } } }, options) : options;
  await Navigation.popTo(name, titled).catch(emptyFunction);
  if (passProps) Navigation.updateProps(name, passProps);
}

/**
 * Opens a screen over the visible modal, which may be a form and keeps what was typed there. Without a modal, or over a
 * sheet, does what `dismissAllModalsAndPopToScreen` does.
 */
export async function openOverForm(name: ScreenFor, title: string, { options }: { options: ScreenOptions }) {
  const modal = navigationView
    .display()
    .screens.findLast(({ id }) => id === NavigationStoreSingleton.getVisibleModal());
  if (!modal || !fillsWindow(modal)) return dismissAllModalsAndPopToScreen(name, title, { options });
  await dismissAllOverlays();
  await showModal(name, title, { options });
}

// Changing what is open.

export const mergeNavigationOptions = (id: string, options: ScreenOptions) => Navigation.mergeOptions(id, options);

interface Buttons {
  leftButtons?: readonly TopBarButton[];
  rightButtons?: readonly TopBarButton[];
}

export const setButtons = (id: string, buttons: Buttons = { leftButtons: [], rightButtons: [] }) =>
  mergeNavigationOptions(id, { topBar: buttons });

export const buildNavigationButton = (
  id: string,
  testID: string,
  { icon, text }: { icon?: TopBarButton['icon']; text?: string } = {},
): TopBarButton => ({
  fontSize: 16,
  fontFamily: 'OpenSans-SemiBold, System',
  fontWeight: '600',
  id,
  icon,
  showAsAction: 'always',
  testID,
  text,
});
