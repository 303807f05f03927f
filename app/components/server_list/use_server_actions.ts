/*
 * Supplies the actions for one row in the list of servers. Logging out and removing first go
 * through an alert, which is handed the function that does the work; both clear the home screen's
 * `extra` before `logout` runs. Switching and logging in share one busy flag, so neither can start
 * while the other is under way.
 */
import { Navigation } from '@platform/navigation/navigation';
import { useIsInFront } from '@platform/navigation/use_is_in_front';
import type { SwipeRowHandle } from '@platform/react_native/SwipeRow';
import { type RefObject, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { logout } from '@/actions/remote/logout';
import { switchToServer, switchToServerAndLogin } from '@/actions/remote/server';
import { Events, Screens } from '@/constants';
import type { ServersModel } from '@/database/models/server';
import { dismissBottomSheet } from '@/navigation/navigation';
import { editServer } from '@/navigation/server_modals';
import { useTheme } from '@/theme/theme_context';
import { DeviceEvents } from '@/utils/device_events';
import { alertServerLogout, alertServerRemove } from '@/utils/server/server';

const closeRows = () => DeviceEvents.emit(Events.SWIPEABLE, '');
const forgetLink = () => Navigation.updateProps(Screens.HOME, { extra: undefined });

/** Returns the actions for a server in the list. */
export function useServerActions(
  server: ServersModel,
  row: RefObject<SwipeRowHandle | null>,
  { isActive }: { isActive: boolean },
) {
  const intl = useIntl();
  const theme = useTheme();
  const isInFront = useIsInFront();
  const { isSwitching, switchOnce } = useSwitching();
  const { url, displayName } = server;

  const logOut = async () => {
    forgetLink();
    await logout(url, { intl });
    // After leaving the active server the sheet closes. For another server it stays open, and just
    // the swiped rows close.
    if (isActive) await dismissBottomSheet();
    else closeRows();
  };
  const remove = async () => {
    // Without a `lastActiveAt` there is no session on the server to end, so just the removal is
    // left to do.
    const skipServerLogout = !server.lastActiveAt;
    await dismissBottomSheet();
    forgetLink();
    await logout(url, { intl, skipServerLogout, removeServer: true });
  };
  return {
    isSwitching,

    press: () => {
      // The active server needs no switch, so this bypasses the busy flag.
      if (isActive) return dismissBottomSheet();
      return switchOnce(async (stop) => {
        if (server.lastActiveAt) await dismissBottomSheet(); // a login closes it once the server has answered
        await switchToServer(url, theme, { intl, onStop: stop, isWanted: isInFront });
      });
    },
    onEdit: () => {
      closeRows();
      return editServer(theme, server);
    },
    onRemove: () => alertServerRemove(displayName, remove, intl),
    onLogout: () => alertServerLogout(displayName, logOut, intl),
    onLogin: () => {
      row.current?.close();
      return switchOnce((stop) => switchToServerAndLogin(url, theme, { intl, onStop: stop, isWanted: isInFront }));
    },
  };
}

/** Ignores further presses until the server has answered, which may take seconds. */
function useSwitching() {
  const [isSwitching, setSwitching] = useState(false);
  // A ref changes at once, but state only with the next render. Two quick presses could both read
  // false from the state, so the ref guards and the state is there for display.
  const isBusy = useRef(false);
  const mark = (busy: boolean) => {
    isBusy.current = busy;
    setSwitching(busy);
  };
  const switchOnce = async (switchServer: (stop: () => void) => Promise<void>) => {
    if (isBusy.current) return;
    mark(true);
    // The callback clears the flag, not the end of the promise. `switchServer` therefore has to
    // pass the callback on, or later presses stay ignored.
    await switchServer(() => mark(false));
  };
  return { isSwitching, switchOnce };
}
