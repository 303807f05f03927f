/*
 * Draws the account tab's icon: the current user's picture and status inside a ring that takes the
 * tab's `color`. The user is observed from the database, so a changed user redraws it. The empty
 * list means that no prop restarts the subscription, and `currentUser` may be undefined.
 */
import { StyleSheet, View } from 'react-native';
import { ProfilePicture } from '@/components/user/ProfilePicture';
import { BOTTOM_TAB_PROFILE_PHOTO_SIZE, BOTTOM_TAB_STATUS_SIZE } from '@/constants/view';
import type { UserModel } from '@/database/models/user';
import { observeCurrentUser } from '@/database/queries/user';
import { withObservables } from '@/hooks/with_observables';

interface Props {
  color: string;
  currentUser?: UserModel;
}

function AccountIconView({ color, currentUser }: Props) {
  return (
    <View style={[styles.ring, { borderColor: color }]}>
      <ProfilePicture
        author={currentUser}
        showStatus
        size={BOTTOM_TAB_PROFILE_PHOTO_SIZE}
        statusSize={BOTTOM_TAB_STATUS_SIZE}
      />
    </View>
  );
}

export const AccountIcon = withObservables([], ({ database }) => ({ currentUser: observeCurrentUser(database) }))(
  AccountIconView,
);

const styles = StyleSheet.create({ ring: { borderRadius: 20, borderWidth: 2 } });
