import type { IntlShape } from 'react-intl';
import { Keyboard } from 'react-native';
import { Screens } from '@/constants';
import type { Theme } from '@/constants/preferences';
import { t } from '@/i18n/messages';
import { openAsBottomSheet } from '@/navigation/navigation';

const CLOSE_BUTTON_ID = 'close-user-profile';

interface ProfileProps {
  userId: string;
  /** By default, the server on screen. */
  serverUrl?: string;
  /** The name of the screen on which the user was pressed. */
  location: string;
  channelId?: string;
  /** Whether to offer changes of the user's role in the channel, instead of showing the profile. */
  manageMode?: boolean;
  /** The picture and name that a webhook has set, which replace those of its owner. */
  userIconOverride?: string;
  usernameOverride?: string;
}

export function openUserProfile({ formatMessage }: IntlShape, theme: Theme, props: ProfileProps) {
  Keyboard.dismiss();
  return openAsBottomSheet({
    closeButtonId: CLOSE_BUTTON_ID,
    props: { closeButtonId: CLOSE_BUTTON_ID, ...props },
    screen: Screens.USER_PROFILE,
    theme,
    title: formatMessage({ id: t('mobile.routes.user_profile'), defaultMessage: 'Profile' }),
  });
}
