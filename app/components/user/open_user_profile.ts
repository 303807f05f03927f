import type { IntlShape } from 'react-intl';
import { Keyboard } from 'react-native';
import { Screens } from '@/constants';
import type { Theme } from '@/constants/preferences';
import { t } from '@/i18n/messages';
import { openAsBottomSheet } from '@/navigation/navigation';

const CLOSE_BUTTON_ID = 'close-user-profile';

interface ProfileProps {
  userId: string;
  /** The user's server. Without it, the one on screen. */
  serverUrl?: string;
  /** The screen on which the user was pressed. */
  location: string;
  channelId?: string;
  /** Offers to change the user's place in the channel, instead of telling about them. */
  manageMode?: boolean;
  /** What a webhook asks to be shown with, in place of its owner's picture and name. */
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
