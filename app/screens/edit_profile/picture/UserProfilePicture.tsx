/*
 * Shows the user's picture, either plain or with the button that changes it. `lockedPicture`
 * chooses between the two. In the editable variant a pending `change` comes from the parent and
 * takes the place of the stored picture, while a new choice goes up through
 * `onUpdateProfilePicture`.
 */
import { View } from 'react-native';
import { ProfilePicture } from '@/components/user/ProfilePicture';
import { ACCOUNT_OUTLINE_IMAGE, USER_PROFILE_PICTURE_SIZE } from '@/constants/profile';
import type { UserModel } from '@/database/models/user';
import type { ProfilePictureChange } from '@/screens/edit_profile/save_profile';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';
import { getLastPictureUpdate } from '@/utils/user/user';
import { ProfileImagePicker } from './ProfileImagePicker';

interface Props {
  currentUser: UserModel;
  lockedPicture: boolean;
  /** The picture that will be saved. It is shown instead of the stored one. */
  change?: ProfilePictureChange;
  onUpdateProfilePicture: (change: ProfilePictureChange) => void;
}

/**
 * The icon size and the rounding of the frame derive from this: 128 gives an icon of 96 and a
 * radius of 64, which makes the frame a circle.
 */
const SIZE = 128;

export function UserProfilePicture(props: Props) {
  if (!props.lockedPicture) return <EditProfilePicture {...props} />;
  return <ProfilePicture author={props.currentUser} showStatus={false} size={USER_PROFILE_PICTURE_SIZE} />;
}

function EditProfilePicture({ currentUser, change, onUpdateProfilePicture }: Props) {
  const styles = getStyleSheet(useTheme());
  // There are three cases. Without a change the source is undefined and the author's own picture
  // remains; a change with a path shows that local file; a change without one is a removal and
  // shows the outline image.
  const source = change && (change.localPath ? { uri: change.localPath } : ACCOUNT_OUTLINE_IMAGE);
  return (
    <View style={styles.frame}>
      <ProfilePicture
        author={currentUser}
        iconSize={SIZE * 0.75}
        showStatus={false}
        size={SIZE}
        source={source}
        testID="edit_profile.profile_picture"
      />
      <ProfileImagePicker canRemove={Boolean(getLastPictureUpdate(currentUser))} onChange={onUpdateProfilePicture} />
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  frame: { backgroundColor: changeOpacity(centerChannelColor, 0.08), borderRadius: SIZE / 2 },
}));
