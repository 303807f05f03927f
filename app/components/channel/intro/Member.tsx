/*
 * Shows one person's large picture with their status, and makes it a labelled button once the
 * person is known.
 */
import { useIntl } from 'react-intl';
import { Pressable } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { openUserProfile } from '@/components/user/open_user_profile';
import { ProfilePicture } from '@/components/user/ProfilePicture';
import { Screens } from '@/constants';
import type { UserModel } from '@/database/models/user';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useTheme } from '@/theme/theme_context';

/** A person's picture, which opens their profile. Without `user` it is a placeholder. */
export function Member({ channelId, user }: { channelId: string; user?: UserModel }) {
  const intl = useIntl();
  const theme = useTheme();
  // This hook has to run before the early return below, since React needs the same hooks in each
  // render. The callback therefore checks for `user` itself.
  const open = usePreventDoubleTap(
    () => user && openUserProfile(intl, theme, { channelId, location: Screens.CHANNEL, userId: user.id }),
  );
  const picture = <ProfilePicture author={user} iconSize={48} size={96} statusSize={24} />;
  // A placeholder isn't pressable, as it has no profile to open and no username for the label.
  if (!user) return picture;
  return (
    <Pressable role="button" aria-label={`@${user.username}`} onPress={open} style={dimsOnPress()}>
      {picture}
    </Pressable>
  );
}
