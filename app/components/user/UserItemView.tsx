/*
 * Draws one row for a user: picture, name, marks, and whatever the caller adds below or at the
 * end. `UserItemView` builds the content once and puts it into a pressable or a plain view,
 * depending on the handlers. `Name` and `Marks` get the remaining props and decide from the user
 * and the settings what to show. Nothing is read from the database here, so the caller has to pass
 * the settings and the current user's id.
 */
import type { ReactNode, Ref } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import {
  type LayoutChangeEvent,
  Pressable,
  type StyleProp,
  Text,
  View,
  type ViewInstance,
  type ViewStyle,
} from 'react-native';
import { partId } from '@/components/part_id';
import { dimsOnPress } from '@/components/press_feedback';
import type { UserModel } from '@/database/models/user';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { ApiUser } from '@/types/user';
import { setApart } from '@/utils/text/direction';
import { nonBreakingString } from '@/utils/text/non_breaking_string';
import { changeOpacity } from '@/utils/theme/color';
import { displayUsername, getLiveCustomStatus, isBot, isDeactivated, isGuest, isShared } from '@/utils/user/user';
import { BotTag } from './BotTag';
import { CustomStatusEmoji } from './CustomStatusEmoji';
import { GuestTag } from './GuestTag';
import { ProfilePicture } from './ProfilePicture';
import type { UserRowSettings } from './user_row_settings';

export interface UserItemViewProps extends UserRowSettings {
  /**
   * May be missing: the row then shows an outline icon and a substitute name, has no marks, and
   * ignores presses.
   */
  user?: UserModel | ApiUser;
  currentUserId: string;
  /** The size of the picture. */
  size?: number;
  /** Whether to mark bots and guests. */
  showBadges?: boolean;
  onUserPress?: (user: UserModel | ApiUser) => void;
  onUserLongPress?: (user: UserModel | ApiUser) => void;
  /** Only makes the row paler. It can still be pressed. */
  disabled?: boolean;
  /** Whether the user is selected, if a press on the row selects. */
  checked?: boolean;
  /** An element at the end of the row. */
  rightDecorator?: ReactNode;
  /** An element below the name. */
  FooterComponent?: ReactNode;
  /**
   * Is applied last, so it overrides the row's other styles, the paleness of `disabled` included.
   */
  containerStyle?: StyleProp<ViewStyle>;
  /** The space at both sides. */
  padding?: number;
  includeMargin?: boolean;
  viewRef?: Ref<ViewInstance>;
  onLayout?: (event: LayoutChangeEvent) => void;
  testID?: string;
}

/** A user's row in a list. */
export function UserItemView({ user, size = 24, disabled, onUserPress, onUserLongPress, ...props }: UserItemViewProps) {
  const styles = getStyleSheet(useTheme());
  const { checked, padding, viewRef, onLayout } = props;
  // The user's id keeps the rows of a list apart. Picture, name and tags build their own ids on
  // this one.
  const testID = partId(props.testID, String(user?.id));
  // Shared by both kinds of row. A ref or layout handler that isn't given is left out altogether
  // instead of being passed as undefined.
  const frame = { ...(viewRef && { ref: viewRef }), ...(onLayout && { onLayout }), testID };
  // Later entries win. `Boolean` turns a padding of 0 into false, which a style list skips.
  const rowStyle = [
    styles.row,
    Boolean(padding) && { paddingHorizontal: padding },
    props.includeMargin && styles.withMargin,
    disabled && styles.disabled,
    props.containerStyle,
  ];
  // With `showStatus` off the picture has no badge, and no status is requested for the row.
  // `testID` follows the spread props, so that the parts get the row's id and not the caller's
  // shorter one.
  const content = (
    <>
      <ProfilePicture
        author={user}
        containerStyle={styles.picture}
        showStatus={false}
        size={size}
        testID={partId(testID, 'profile_picture')}
      />
      <View style={styles.column}>
        <View style={styles.line}>
          <Name {...props} user={user} testID={testID} />
          {user && <Marks {...props} user={user} testID={testID} />}
        </View>
        {props.FooterComponent}
      </View>
      {props.rightDecorator}
    </>
  );
  // A row that does nothing must not be announced as a button.
  if (!onUserPress && !onUserLongPress) {
    return (
      <View {...frame} style={rowStyle}>
        {content}
      </View>
    );
  }
  // `checked` has three states: undefined makes a button, while true and false make a checkbox. If
  // only a long press is handled, a short one does nothing.
  return (
    <Pressable
      {...frame}
      role={checked === undefined ? 'button' : 'checkbox'}
      aria-checked={checked}
      onLongPress={onUserLongPress && (() => user && onUserLongPress(user))}
      onPress={() => user && onUserPress?.(user)}
      style={dimsOnPress(rowStyle)}
    >
      {content}
    </Pressable>
  );
}

type PartProps = Omit<UserItemViewProps, 'size' | 'disabled' | 'onUserPress' | 'onUserLongPress'>;

function Name({ user, currentUserId, locale, teammateNameDisplay, testID }: PartProps) {
  const intl = useIntl();
  const styles = getStyleSheet(useTheme());
  const displayName = displayUsername(user, { locale, teammateNameDisplay });
  // Both are undefined if there is no user. The check of `id` below then keeps the substitute name
  // from being marked as "you".
  const { id, username } = user ?? {};
  // The details are nested in one text, so they share its single line and are cut off together
  // with the name.
  return (
    <Text numberOfLines={1} style={styles.name} testID={partId(testID, 'display_name')}>
      {nonBreakingString(setApart(id && id === currentUserId ? withYou(intl, displayName) : displayName))}
      {username && username !== displayName && (
        <Text style={styles.detail} testID={partId(testID, 'username')}>
          {nonBreakingString(` @${username}`)}
        </Text>
      )}
      {user && isDeactivated(user) && (
        <Text style={styles.detail} testID={partId(testID, 'deactivated')}>
          {nonBreakingString(` ${intl.formatMessage(DEACTIVATED)}`)}
        </Text>
      )}
    </Text>
  );
}

const DEACTIVATED = { id: t('mobile.user_list.deactivated'), defaultMessage: 'Deactivated' };

/**
 * The name is a placeholder within the message, so a translation can put the "(you)" where its
 * language needs it.
 */
const withYou = ({ formatMessage }: IntlShape, displayName: string) =>
  formatMessage({ id: t('channel_header.directchannel.you'), defaultMessage: '{displayName} (you)' }, { displayName });

/** The icons and tags after the name. */
function Marks({
  user,
  showBadges,
  hideGuestTags,
  isCustomStatusEnabled,
  testID,
}: PartProps & { user: UserModel | ApiUser }) {
  const styles = getStyleSheet(useTheme());
  // Doesn't depend on `showBadges`, and neither does the icon for shared users: that prop governs
  // only the tags for bots and guests. A guest's tag also needs `hideGuestTags` to be off.
  const customStatus = isCustomStatusEnabled && !isBot(user) && getLiveCustomStatus(user);
  return (
    <>
      {showBadges && isBot(user) && <BotTag style={styles.tag} testID={partId(testID, 'bot.tag')} />}
      {showBadges && isGuest(user.roles) && !hideGuestTags && (
        <GuestTag style={styles.tag} testID={partId(testID, 'guest.tag')} />
      )}
      {customStatus && <CustomStatusEmoji customStatus={customStatus} style={styles.mark} />}
      {isShared(user) && <GlimmarkIcon name="circle-multiple-outline" size={16} style={[styles.mark, styles.shared]} />}
    </>
  );
}

/**
 * The column takes the free width, which pushes `rightDecorator` to the end, and it can shrink, so
 * that a long name is cut instead of pushing the marks out. A picture of 24 with the paddings
 * makes 36, so `minHeight` decides; one of 32 makes 44 and the row grows.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  row: { alignItems: 'center', flexDirection: 'row', minHeight: 40, paddingBottom: 8, paddingTop: 4 },
  withMargin: { marginVertical: 8 },
  disabled: { opacity: 0.32 },
  picture: { marginRight: 12 },
  column: { flexGrow: 1, flexShrink: 1 },
  line: { alignItems: 'center', flexDirection: 'row' },

  name: { ...typography('Body', 200), color: centerChannelColor, flexShrink: 1 },
  detail: { ...typography('Body', 100), color: changeOpacity(centerChannelColor, 0.64) },
  tag: { marginLeft: 6 },
  mark: { marginLeft: 4 },
  shared: { color: centerChannelColor },
}));
