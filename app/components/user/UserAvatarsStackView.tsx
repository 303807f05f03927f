/*
 * Draws the first few users as overlapping round pictures, followed by a bubble that counts the
 * rest. The whole stack is one button, and a press hands all users, not just those drawn, to a
 * bottom sheet with a list. The sheet's height is worked out from the number of users before it
 * opens.
 */
import { Platform } from '@platform/react_native/platform';
import { type IntlShape, useIntl } from 'react-intl';
import { Pressable, type StyleProp, Text, type TextStyle, View, type ViewStyle } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { dimsOnPress } from '@/components/press_feedback';
import { UsersList } from '@/components/user_list/UsersList';
import { BOTTOM_SHEET_ANDROID_OFFSET, TITLE_HEIGHT } from '@/constants/bottom_sheet';
import type { Theme } from '@/constants/preferences';
import type { UserModel } from '@/database/models/user';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { bottomSheet } from '@/navigation/navigation';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { ApiUser } from '@/types/user';
import { bottomSheetSnapPoint, isTablet } from '@/utils/device';
import { changeOpacity } from '@/utils/theme/color';
import { ProfileImage } from './ProfileImage';

export interface UserAvatarsStackProps {
  /**
   * All users, in the order of the pictures: the label, the count and the list need those beyond
   * `breakAt` too.
   */
  users: readonly (UserModel | ApiUser)[];
  /** How many pictures to show. Further users are only counted. */
  breakAt?: number;
  /**
   * Goes with `location` to the list in the sheet, and from there to a profile that is opened.
   */
  channelId: string;
  /** The name of the screen that contains it. */
  location: string;
  style?: StyleProp<ViewStyle>;
  /**
   * Removes the ring from the pictures and from the bubble.
   */
  noBorder?: boolean;
  /**
   * Comes last in each picture's style, so it can also change the overlap.
   */
  avatarStyle?: StyleProp<ViewStyle>;
  overflowContainerStyle?: StyleProp<ViewStyle>;
  overflowItemStyle?: StyleProp<ViewStyle>;
  overflowTextStyle?: StyleProp<TextStyle>;
}

const HEADER = { id: t('mobile.participants.header'), defaultMessage: 'Thread Participants' };
/**
 * Is multiplied by the number of rows to get the sheet's height. `UserItemView` has the same least
 * height.
 */
const ROW_HEIGHT = 40;
/** With more rows, the sheet can be expanded. */
const MOST_ROWS = 5;

/** Overlapping pictures of several users. A press opens a list of them. */
export function UserAvatarsStackView({ users, breakAt = 3, noBorder, style, ...props }: UserAvatarsStackProps) {
  const intl = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const openList = usePreventDoubleTap(() => openParticipants({ ...props, users }, intl, theme));
  // With 5 users and `breakAt` 3 this is 2, shown as "+2"; 150 users give 147, which is cut to
  // "+99". With 2 users it is -1, and no bubble is drawn.
  const overflow = Math.min(users.length - breakAt, 99);
  const border = noBorder && styles.noBorder;
  return (
    <Pressable
      role="button"
      aria-label={`${intl.formatMessage(HEADER)}: ${users.length}`}
      onPress={openList}
      style={dimsOnPress([styles.stack, style])}
    >
      {users.slice(0, breakAt).map((user, index) => (
        <View key={user.id} style={[styles.avatar, border, index > 0 && styles.overlapping, props.avatarStyle]}>
          <ProfileImage author={user} size={24} />
        </View>
      ))}
      {overflow > 0 && (
        <View style={[styles.bubble, border, breakAt > 0 && styles.overlapping, props.overflowContainerStyle]}>
          <View style={[styles.bubbleItem, props.overflowItemStyle]}>
            <Text style={[styles.count, props.overflowTextStyle]}>{`+${overflow}`}</Text>
          </View>
        </View>
      )}
    </Pressable>
  );
}

type ListProps = Pick<UserAvatarsStackProps, 'users' | 'channelId' | 'location'>;

/**
 * Runs on a press, outside of rendering, where hooks can't be called. That is why the texts and
 * the theme are passed in.
 */
function openParticipants({ users, channelId, location }: ListProps, { formatMessage }: IntlShape, theme: Theme) {
  // Each user up to the fifth adds 40: three rows take 120, five or more take 200, plus title and
  // margin. The sheet opens at this height, which is index 1 of the snap points; from six users on
  // there is also a step at 80%.
  const height = bottomSheetSnapPoint(Math.min(users.length, MOST_ROWS), ROW_HEIGHT) + TITLE_HEIGHT + SHEET_MARGIN;
  bottomSheet({
    closeButtonId: 'close-set-user-status',
    initialSnapIndex: 1,
    renderContent: () => (
      <>
        {!isTablet() && <FormattedText {...HEADER} style={getStyleSheet(theme).heading} />}
        <UsersList users={users} channelId={channelId} location={location} />
      </>
    ),
    snapPoints: [1, height, ...(users.length > MOST_ROWS ? ['80%'] : [])],
    theme,
    title: formatMessage(HEADER),
  });
}

/**
 * May stand below `openParticipants`, as it is only read on a press, after the module has loaded.
 */
const SHEET_MARGIN = Platform.select({ android: BOTTOM_SHEET_ANDROID_OFFSET, default: 0 });

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => {
  const circle = { alignItems: 'center', borderRadius: 12, justifyContent: 'center' } as const;
  // The border has the colour of the ground, so it looks like a gap between overlapping pictures.
  // It lies within the 24, and `overflow` clips the picture to the circle.
  const ring = {
    ...circle,
    backgroundColor: centerChannelBg,
    borderColor: centerChannelBg,
    borderWidth: 1,
    height: 24,
    overflow: 'hidden',
    width: 24,
  } as const;
  // Each overlap takes 6 off the width: three pictures are 24 + 18 + 18 = 60 wide, and a bubble
  // makes it 78. `noBorder` works only because it follows `avatar` and `bubble` in the style
  // lists.
  return {
    stack: { alignItems: 'center', alignSelf: 'flex-start', flexDirection: 'row' },
    avatar: ring,
    overlapping: { marginLeft: -6 },
    noBorder: { borderWidth: 0 },
    bubble: ring,
    bubbleItem: { ...circle, backgroundColor: changeOpacity(centerChannelColor, 0.08), height: 24, width: 24 },
    count: {
      color: changeOpacity(centerChannelColor, 0.64),
      fontFamily: 'OpenSans-Bold, System',
      fontSize: '10px',
      fontWeight: '700',
    },
    heading: { ...typography('Heading', 600, 'SemiBold'), color: centerChannelColor, marginBottom: 12 },
  };
});
