/*
 * Lists users in the order given and leads from a row to that user's profile. Row settings pass
 * through the view to each `UserItemView`, where the look that `getRowLook` returns for a user may
 * override them. Missing profiles still take up a row.
 */
import { useIntl } from 'react-intl';
import { FlatList, StyleSheet } from 'react-native';
import { openUserProfile } from '@/components/user/open_user_profile';
import { UserItemView, type UserItemViewProps } from '@/components/user/UserItemView';
import type { UserRowSettings } from '@/components/user/user_row_settings';
import { Screens } from '@/constants';
import type { UserModel } from '@/database/models/user';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { dismissBottomSheet } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import type { ApiUser } from '@/types/user';

export interface UsersListProps extends UserRowSettings {
  /** An entry is undefined if that user's profile is missing. */
  users: readonly (UserModel | ApiUser | undefined)[];
  currentUserId: string;
  channelId: string;
  location: string;
  /** The screen of the sheet that contains the list. */
  bottomSheetId?: string;
  /**
   * Is called while a row is rendered, and only for users whose profile is there.
   */
  getRowLook?: (userId: string) => Pick<UserItemViewProps, 'size' | 'containerStyle' | 'FooterComponent'>;
}

/** The users in a bottom sheet. A press closes the sheet and opens the user's profile. */
export function UsersListView(props: UsersListProps) {
  // `settings` is whatever isn't named here, `currentUserId` included, and goes to each row.
  const { users, channelId, location, bottomSheetId = Screens.BOTTOM_SHEET, getRowLook, ...settings } = props;
  const intl = useIntl();
  const theme = useTheme();
  const openProfile = usePreventDoubleTap(async ({ id }: { id: string }) => {
    // The sheet is dismissed before the profile opens, and the double tap guard keeps a second
    // press from starting the same sequence again.
    await dismissBottomSheet(bottomSheetId);
    await openUserProfile(intl, theme, { userId: id, channelId, location });
  });
  return (
    <FlatList
      data={users}
      keyExtractor={(user, index) => user?.id ?? String(index)}
      renderItem={({ item }) => (
        <UserItemView {...settings} {...(item && getRowLook?.(item.id))} user={item} onUserPress={openProfile} />
      )}
      style={styles.list}
    />
  );
}

const styles = StyleSheet.create({ list: { flex: 1 } });
