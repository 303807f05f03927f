import type { UserModel } from '@/database/models/user';
import type { ProfileImageProps } from './ProfileImage';
import { ProfilePicture } from './ProfilePicture';

interface Props extends Pick<ProfileImageProps, 'forwardRef'> {
  user: UserModel;
  imageSize?: number;
  enablePostIconOverride?: boolean;
  /** The address of a picture that a webhook has set. */
  userIconOverride?: string;
}

/** The large picture on a profile. */
export function UserProfileAvatar({ user, imageSize = 96, forwardRef, ...override }: Props) {
  const uri = override.enablePostIconOverride && override.userIconOverride;
  return (
    <ProfilePicture
      author={user}
      forwardRef={forwardRef}
      showStatus={!uri}
      size={imageSize}
      source={uri ? { uri } : undefined}
      statusSize={24}
    />
  );
}
