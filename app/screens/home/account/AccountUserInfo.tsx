/*
 * Shows the user's picture with the presence on it, and below it the names. The larger style goes
 * to the display name, or to the user name if there is no other to show.
 */
import { Text, View } from 'react-native';
import { ProfilePicture } from '@/components/user/ProfilePicture';
import type { UserModel } from '@/database/models/user';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity, clearGround } from '@/utils/theme/color';
import { getFullName } from '@/utils/user/user';

export function AccountUserInfo({ user, showFullName }: { user: UserModel; showFullName: boolean }) {
  const styles = getStyleSheet(useTheme());
  // The empty string stands for both cases without a display name: the server does not show full
  // names, or the user has none. Either way the heading is left out. The nickname is hidden along
  // with the full name.
  const name = showFullName ? nameOf(user) : '';
  return (
    <View style={styles.info}>
      <ProfilePicture
        author={user}
        size={120}
        iconSize={28}
        statusSize={24}
        statusStyle={styles.status}
        containerStyle={styles.picture}
        testID="account.user_info.profile_picture"
      />
      {name && (
        <Text role="heading" style={styles.name} testID="account.user_info.display_name">
          {name}
        </Text>
      )}
      <Text style={name ? styles.username : styles.name} testID="account.user_info.username">
        {`@${user.username}`}
      </Text>
    </View>
  );
}

/** "" for somebody who has only a user name. */
function nameOf(user: UserModel) {
  // Trimmed so that a name of nothing but spaces counts as missing.
  const fullName = getFullName(user).trim();
  // "Jane Doe" with the nickname "JD" gives "Jane Doe (JD)". With only one of the two, that one
  // stands alone without brackets.
  return fullName && user.nickname ? `${fullName} (${user.nickname})` : fullName || user.nickname;
}

/**
 * The border of the presence badge has the colour of the ground behind the picture, so it looks
 * like a gap between the two.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, sidebarBg, sidebarText }) => ({
  info: { gap: 4, padding: 20, paddingTop: 24 },
  picture: { marginBottom: 12 },
  status: { backgroundColor: clearGround(sidebarBg, centerChannelBg), borderColor: sidebarBg, bottom: 10, right: 10 },
  name: {
    ...typography('Heading', 800, 'SemiBold'),
    color: sidebarText,
    fontSize: 28,
    lineHeight: 36,
    textAlign: 'left', // like the picture
  },
  username: { ...typography('Body', 200), color: changeOpacity(sidebarText, 0.8) },
}));
