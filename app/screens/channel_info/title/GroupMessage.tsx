/*
 * Heads the info screen of a group message with a row of overlapping pictures of the other
 * members, above the display name. The member list and the current user's id are combined to find
 * whom to show, and the users are then queried by id.
 */
import { Text, View } from 'react-native';
import { combineLatest, switchMap } from 'rxjs';
import { ProfileImage } from '@/components/user/ProfileImage';
import type { UserModel } from '@/database/models/user';
import { observeChannelMembers } from '@/database/queries/channel';
import { observeCurrentUserId } from '@/database/queries/system';
import { queryUsersById } from '@/database/queries/user';
import { useLabelSide } from '@/hooks/label_side';
import { withObservables } from '@/hooks/with_observables';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { getTitleStyles } from './title_styles';

/**
 * Sizes for the row of pictures: how wide one is, how far the next one covers it, and the width of
 * the background-coloured ring that sets them apart.
 */
const PICTURE_SIZE = 48;
const OVERLAP = 12;
const RIM = 2;

function GroupMessageView({ displayName, others }: { displayName: string; others: UserModel[] }) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  // The hook useLabelSide is called inside the JSX below. That works as long as the heading is
  // rendered unconditionally, because hooks must run in the same order each time.
  return (
    <>
      <View style={styles.pictures}>
        {others.map((user) => (
          <View key={user.id} style={styles.picture}>
            <ProfileImage author={user} size={PICTURE_SIZE} />
          </View>
        ))}
      </View>
      <Text role="heading" aria-level={2} style={[getTitleStyles(theme).name, useLabelSide()]}>
        {displayName}
      </Text>
    </>
  );
}

export const GroupMessage = withObservables(['channelId'], ({ database, channelId }) => ({
  others: combineLatest([observeChannelMembers(database, channelId), observeCurrentUserId(database)]).pipe(
    switchMap(([members, myId]) => {
      // The current user is left out, so a group of 4 members shows 3 pictures.
      const ids = members.map(({ userId }) => userId).filter((id) => id !== myId);
      // Naming the column makes the query emit again when a user's picture changes, and not just
      // when the set of users does.
      return queryUsersById(database, ids).observeWithColumns(['last_picture_update']);
    }),
  ),
}))(GroupMessageView);

/**
 * A picture's box is 48 + 2 * 2 = 52 wide and its right margin is -12 - 2 * 2 = -16, so the next
 * box starts at 36 and its picture at 38. The first picture ends at 50, which gives the overlap of
 * 12. The row's margin of -2 puts the first picture, not its rim, on the left edge.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg }) => ({
  pictures: { flexDirection: 'row', marginLeft: -RIM },
  picture: {
    backgroundColor: centerChannelBg,
    borderRadius: PICTURE_SIZE,
    marginRight: -OVERLAP - 2 * RIM,
    padding: RIM,
  },
}));
