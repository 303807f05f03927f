/*
 * Starts the page for a share: it sets up screens and theme, shows the header, and only then reads
 * the share into the state. What was edited before a reload is put back before anything begins to
 * follow the state. The choice of a server comes last, when the share and any earlier choice are
 * there. If no share can be read, the page stops at the `unreadable` stage.
 */
import { displayName } from '@platform/device/application';
import { close, getSharedData } from '@platform/media/shared_data';
import { Navigation } from '@platform/navigation/navigation';
import { mergeOptions } from '@platform/navigation/screen_options';
import { registerComponent } from '@platform/navigation/screen_registry';
import { showWhole } from '@platform/navigation/whole_view';
import type { ComponentType } from 'react';
import { Appearance, BackHandler, useColorScheme } from 'react-native';
import { CustomThemeProvider } from '@/hooks/ThemeProvider';
import { LocaleProvider } from '@/hooks/user_locale';
import { DEFAULT_LOCALE } from '@/i18n/locale';
import { getIntlShape, t } from '@/i18n/messages';
import { PerformanceMetricsManagerSingleton } from '@/managers/performance_metrics';
import { browserLook, defaultOptions } from '@/navigation/navigation_options';
import { isTablet } from '@/utils/device';
import { logError } from '@/utils/log';
import { getDefaultThemeByAppearance } from '@/utils/theme/theme';
import { keepEdits, restoreEdits } from './edits';
import { CloseHeaderButton, PostButton } from './HeaderButtons';
import { SHARE } from './routes';
import { ShareExtension } from './ShareExtension';
import { chooseFirstServer, followAbsence, followSessions } from './server_choice';
import { splitSharedItems } from './shared_content';
import { setShareExtensionState } from './state';

const ROOT = 'VorlindeShare';
const TITLE = { id: t('share_extension.share_screen.title'), defaultMessage: 'Share to {applicationName}' };

/** Opens the page for a share in place of the app. */
export const openShareExtension = () => showWhole(open());

/** The header with the close button comes before anything is read, which may take longer than `showWhole` waits. */
async function open() {
  PerformanceMetricsManagerSingleton.skipLoadMetric();
  // Has to come before `showRoot`, which refers to the root and the header buttons by their
  // registered names.
  registerScreens();
  // Sets the defaults before the first screen is shown, and again through the listener whenever
  // the device changes between light and dark.
  applyTheme();
  Appearance.addChangeListener(applyTheme);
  BackHandler.addEventListener('hardwareBackPress', closeOnBack);
  await showRoot();
  if (!(await readShare())) return setShareExtensionState({ stage: 'unreadable' });
  // Started after `readShare`, so that the still empty state can't overwrite the note from which
  // the edits are restored.
  keepEdits();
  followSessions();
  followAbsence();
  await chooseFirstServer();
}

function registerScreens() {
  registerComponent(ROOT, () => surround(ShareExtension));
  registerComponent('CloseHeaderButton', () => surround(CloseHeaderButton));
  registerComponent('PostButton', () => surround(PostButton));
  // The two lists are imported inside these functions, so their code isn't loaded along with the
  // share itself.
  registerComponent('Servers', async () => surround((await import('./servers/Servers')).Servers));
  registerComponent('Channels', async () => surround((await import('./channels/Channels')).Channels));
}

/** Gives a screen the device's language and theme, since this page doesn't read the preferences of a server's user. */
const surround = (Screen: ComponentType) =>
  function ShareSurroundings() {
    // The result isn't needed: the call makes the component render again when the device's
    // appearance changes, and `getDefaultThemeByAppearance` is then asked anew.
    useColorScheme();
    return (
      <LocaleProvider locale={DEFAULT_LOCALE}>
        <CustomThemeProvider theme={getDefaultThemeByAppearance()}>
          <Screen />
        </CustomThemeProvider>
      </LocaleProvider>
    );
  };

function applyTheme() {
  const theme = getDefaultThemeByAppearance();
  const { centerChannelBg, sidebarHeaderBg, sidebarHeaderTextColor: color } = theme;
  Navigation.setDefaultOptions(
    mergeOptions(defaultOptions(isTablet()), {
      backgroundColor: centerChannelBg,
      browserLook: browserLook(theme),
      statusBar: { backgroundColor: sidebarHeaderBg },
      topBar: { background: { color: sidebarHeaderBg }, backButton: { color }, title: { color } },
    }),
  );
}

/** Closes the page on "back". The lists that open above the share go back by themselves. */
function closeOnBack() {
  // `false` leaves the event to other handlers, which is what an open list needs. `true` further
  // down ends it here.
  if (Navigation.openIds()[0] !== SHARE) return false;
  void close();
  return true;
}

/**
 * `ROOT` names the component, while `SHARE` is the id by which `closeOnBack` and the functions in
 * `routes` recognise this screen.
 */
function showRoot() {
  const topBar = {
    title: { text: getIntlShape().formatMessage(TITLE, { applicationName: displayName }) },
    leftButtons: [{ id: 'close', component: { name: 'CloseHeaderButton' } }],
    rightButtons: [{ id: 'post', component: { name: 'PostButton' } }],
  };
  return Navigation.setRoot({ name: ROOT, id: SHARE, options: { topBar } });
}

/** Whether there is a share, and it could be read. */
async function readShare() {
  try {
    const items = await getSharedData();
    if (!items) return false;
    // The files must be in the state first, because `restoreEdits` filters them there by the paths
    // it has noted.
    setShareExtensionState(splitSharedItems(items));
    await restoreEdits();
    return true;
  } catch (error) {
    // A failed read ends like a missing share for the caller; only the log tells them apart.
    logError('error on reading a share', error);
    return false;
  }
}
