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
import { useCallsConfig, useFromCurrentCall } from './use_call_stores';

const CLOSE_BUTTON_ID = 'close-host-controls';

/** They are for the current call's host and for system admins, where the server allows them. */
export function useHostControlsAvailable(): boolean {
  const config = useCallsConfig(useFromCurrentCall((call) => call?.serverUrl ?? ''));
  const isHost = useFromCurrentCall(isHostOf);
  const isAdmin = useObserved(observeIsAdminOfCall, [], { fallback: false });
  return isHostControlsAllowed(config) && (isHost || isAdmin);
}

/** What a press on a participant opens: the host controls, or else the profile. A host has no controls for themself. */
export function useHostMenus() {
  const intl = useIntl();
  const theme = useTheme();
  const hostControlsAvailable = useHostControlsAvailable();
  const serverUrl = useFromCurrentCall((call) => call?.serverUrl);
  const myIdAsHost = useFromCurrentCall((call) => (isHostOf(call) ? call?.myUserId : undefined));

  const openUserProfile = useCallback(
    ({ userId }: CallSession) => openProfile(intl, theme, { userId, serverUrl, location: '' }),
    [intl, theme, serverUrl],
  );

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
