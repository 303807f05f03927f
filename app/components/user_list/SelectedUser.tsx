/*
 * Turns a user, from the database or from the server, into a chip with a small picture. The user's
 * id serves as the chip's id, so onRemove receives it, and also ends the test id, which keeps the
 * chips apart.
 */
import { useIntl } from 'react-intl';
import { partId } from '@/components/part_id';
import { ProfilePicture } from '@/components/user/ProfilePicture';
import type { UserModel } from '@/database/models/user';
import type { ApiUser } from '@/types/user';
import { displayUsername } from '@/utils/user/user';
import { SelectedChip } from './SelectedChip';

interface Props {
  user: UserModel | ApiUser;
  teammateNameDisplay: string;
  onRemove: (id: string) => void;
  testID?: string;
}

export function SelectedUser({ user, teammateNameDisplay, onRemove, testID }: Props) {
  const { locale } = useIntl();
  return (
    <SelectedChip
      id={user.id}
      extra={<ProfilePicture author={user} iconSize={20} size={20} />}
      onRemove={onRemove}
      testID={partId(testID, user.id)}
      text={displayUsername(user, { locale, teammateNameDisplay })}
    />
  );
}
