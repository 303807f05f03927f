import { useIntl } from 'react-intl';
import { FlatList, StyleSheet } from 'react-native';
import { openUserProfile } from '@/components/user/open_user_profile';
import { UserItemView } from '@/components/user/UserItemView';
import type { UserRowSettings } from '@/components/user/user_row_settings';
import { Screens } from '@/constants';
import type { UserModel } from '@/database/models/user';
import { dismissBottomSheet } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import type { ApiUser } from '@/types/user';

export interface UsersListProps extends UserRowSettings {
  users: readonly (UserModel | ApiUser)[];
  currentUserId: string;
  channelId: string;
  location: string;
}

/** The users in a bottom sheet. A press leads from there to a user's profile. */
export function UsersListView({ users, channelId, location, ...settings }: UsersListProps) {
  const intl = useIntl();
  const theme = useTheme();
  const openProfile = async ({ id }: { id: string }) => {
    await dismissBottomSheet(Screens.BOTTOM_SHEET);
    await openUserProfile(intl, theme, { userId: id, channelId, location });
  };
  return (
    <FlatList
      data={users}
      keyExtractor={({ id }) => id}
      renderItem={({ item }) => <UserItemView {...settings} user={item} onUserPress={openProfile} />}
      style={styles.list}
    />
  );
}

const styles = StyleSheet.create({ list: { flex: 1 } });
