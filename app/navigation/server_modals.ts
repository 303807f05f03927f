/** The screens by which a person adds, changes or enters a server. */
import type { ScreenOptions } from '@platform/navigation/screen_options';
import { Launch, Screens } from '@/constants';
import type { Theme } from '@/constants/preferences';
import type { ServersModel } from '@/database/models/server';
import type { ApiClientConfig } from '@/types/config';
import { loginOptions } from '@/utils/server/server';
import { changeOpacity } from '@/utils/theme/color';
import type { LaunchOptions } from './launch_options';
import { dismissBottomSheet, showModal } from './navigation';
import { closeButton } from './navigation_options';

const CLOSE_SERVER = 'close-server';
const CLOSE_EDIT_SERVER = 'close-server-edit';

/** Opens the server's login screen, or its single sign-on directly if there is no other way to sign in. */
export async function loginToServer(
  theme: Theme,
  serverUrl: string,
  { serverDisplayName, config }: { serverDisplayName: string; config: ApiClientConfig },
) {
  await dismissBottomSheet();
  const { enabledSSOs, hasLoginForm, ssoOptions } = loginOptions(config);
  const [ssoType, ...otherTypes] = enabledSSOs;
  const isSsoOnly = Boolean(ssoType) && !otherTypes.length && !hasLoginForm;
  const props = {
    closeButtonId: CLOSE_SERVER,
    config,
    hasLoginForm,
    launchType: Launch.AddServer,
    serverDisplayName,
    serverUrl,
    ssoOptions,
    theme,
    ...(isSsoOnly && { ssoType }),
  };
  await showModal(isSsoOnly ? Screens.SSO : Screens.LOGIN, '', {
    passProps: props,
    options: modalOptions(theme, CLOSE_SERVER),
  });
}

interface NewServer extends Pick<LaunchOptions, 'serverUrl' | 'displayName' | 'isSessionOver'> {
  /** The link that led here. */
  extra?: object;
}

export async function addNewServer(theme: Theme, { extra, ...server }: NewServer = {}) {
  await dismissBottomSheet();
  const launchType = extra ? Launch.AddServerFromDeepLink : Launch.AddServer;
  const props = { ...server, closeButtonId: CLOSE_SERVER, launchType, theme, extra };
  await showModal(Screens.SERVER, '', { passProps: props, options: modalOptions(theme, CLOSE_SERVER) });
}

export const editServer = (theme: Theme, server: ServersModel) =>
  showModal(Screens.EDIT_SERVER, '', {
    passProps: { closeButtonId: CLOSE_EDIT_SERVER, server, theme },
    options: modalOptions(theme, CLOSE_EDIT_SERVER),
  });

function modalOptions(theme: Theme, closeButtonId: string): ScreenOptions {
  const buttonColor = changeOpacity(theme.centerChannelColor, 0.56);
  return {
    backgroundColor: theme.centerChannelBg,
    topBar: {
      visible: true,
      drawBehind: true,
      background: { color: 'transparent' },
      title: { color: theme.sidebarHeaderTextColor },
      leftButtonColor: buttonColor,
      leftButtons: [closeButton(closeButtonId, buttonColor)],
    },
  };
}
