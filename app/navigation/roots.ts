/** Opens the screens that the app can begin with. Each replaces everything that is open. */
import { Navigation } from '@platform/navigation/navigation';
import { showWhole } from '@platform/navigation/whole_view';
import { Launch, Screens } from '@/constants';
import type { Theme } from '@/constants/preferences';
import { getDefaultThemeByAppearance } from '@/utils/theme/theme';
import type { LaunchOptions } from './launch_options';
import { closeToS, dismissAllModalsAndPopToRoot } from './navigation';
import { getThemeFromState, rootOptions } from './navigation_options';
import { NavigationStoreSingleton } from './navigation_store';
import type { ScreenFor, ScreenName, ScreenProps } from './screen_props';

/** Opens the home screen, which is seen when it is whole. */
export const resetToHome = (props: LaunchOptions = { launchType: Launch.Normal }) => showWhole(showHome(props));

/** If the home screen is open already, after a login to another server, this closes all that lies above it. */
async function showHome(props: LaunchOptions) {
  const { launchType, coldStart, extra } = props;
  const isAdded = launchType === Launch.AddServer || launchType === Launch.AddServerFromDeepLink;
  if (coldStart || !isAdded || !NavigationStoreSingleton.getScreensInStack().includes(Screens.HOME)) {
    return setRoot(Screens.HOME, props, getThemeFromState());
  }
  await dismissAllModalsAndPopToRoot(); // also what lay below the login: it belongs to the other server
  if (launchType === Launch.AddServerFromDeepLink) {
    Navigation.updateProps(Screens.HOME, { launchType: Launch.DeepLink, extra });
  }
  return '';
}

export const resetToTeams = () => setRoot(Screens.SELECT_TEAM, {}, getThemeFromState());

export const resetToOnboarding = (props: LaunchOptions) => setSignedOutRoot(Screens.ONBOARDING, props);

export const resetToSelectServer = (props: LaunchOptions) => setSignedOutRoot(Screens.SERVER, props);

function setSignedOutRoot(name: ScreenFor<LaunchOptions>, props: LaunchOptions) {
  void closeToS();
  const theme = getDefaultThemeByAppearance();
  return setRoot(name, { ...props, theme }, theme);
}

function setRoot<Name extends ScreenName>(name: Name, props: ScreenProps[Name], theme: Theme) {
  return Navigation.setRoot({ name, props, options: rootOptions(name, theme) });
}
