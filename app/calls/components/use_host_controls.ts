/*
 * Decides whether the user may control others in the current call, and opens the matching menu
 * when a participant is pressed. The config, the host and the admin role all follow the current
 * call, whichever server the rest of the app shows. `useHostMenus` builds its handlers on the
 * answer of `useHostControlsAvailable`.
 */
import { useCallback } from 'react';
import { useIntl } from 'react-intl';
import { isHostControlsAllowed } from '@/calls/utils/config';
import type { CallSession } from '@/calls/utils/records';
import { openUserProfile as openProfile } from '@/components/user/open_user_profile';
import { Screens } from '@/constants';
import { useObserved } from '@/hooks/use_observed';
import { t } from '@/i18n/messages';
import { openAsBottomSheet } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import { isHostOf, observeIsAdminOfCall } from './observers';
import { useCallsConfig, useCurrentCall } from './use_call_stores';

const CLOSE_BUTTON_ID = 'close-host-controls';

/** Whether the user may control other participants: the host and system admins may, if the server allows it. */
export function useHostControlsAvailable(): boolean {
  const config = useCallsConfig(useCurrentCall((call) => call?.serverUrl ?? ''));
  const isHost = useCurrentCall(isHostOf);
  const isAdmin = useObserved(observeIsAdminOfCall, [], { fallback: false });
  // The server's setting comes first: without it, neither the host nor an admin has controls.
  return isHostControlsAllowed(config) && (isHost || isAdmin);
}

/** `onPress` opens the host controls for a participant, or else their profile. Hosts see their own profile too. */
export function useHostMenus() {
  const intl = useIntl();
  const theme = useTheme();
  const hostControlsAvailable = useHostControlsAvailable();
  const serverUrl = useCurrentCall((call) => call?.serverUrl);
  // Undefined unless the user is the host, so an admin who isn't the host gets the controls for
  // their own session too.
  const myIdAsHost = useCurrentCall((call) => (isHostOf(call) ? call?.myUserId : undefined));

  const openUserProfile = useCallback(
    ({ userId }: CallSession) => openProfile(intl, theme, { userId, serverUrl, location: '' }),
    [intl, theme, serverUrl],
  );

  // Takes the session first and returns the handler, so a list can write `onPress(session)`. Each
  // such call makes a new function, even while `onPress` itself stays the same.
  const onPress = useCallback(
    (session: CallSession) => () => {
      if (!hostControlsAvailable || session.userId === myIdAsHost) return openUserProfile(session);
      return openAsBottomSheet({
        closeButtonId: CLOSE_BUTTON_ID,
        props: { closeButtonId: CLOSE_BUTTON_ID, session },
        screen: Screens.CALL_HOST_CONTROLS,
        theme,
        title: intl.formatMessage({ id: t('mobile.calls_host_controls'), defaultMessage: 'Host controls' }),
      });
    },
    [hostControlsAvailable, myIdAsHost, openUserProfile, intl, theme],
  );

  return { hostControlsAvailable, onPress, openUserProfile };
}
