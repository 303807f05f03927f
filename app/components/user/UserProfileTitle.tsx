/*
 * Draws the head of a user's sheet: an optional heading, then the picture beside a role tag and
 * one or two lines of names. A picture and a name set by a webhook take the place of the user's
 * own if the matching setting allows it. `Picture` wraps the avatar in a button and registers it
 * with the gallery, which opens the image that is on screen.
 */
import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import { buildAbsoluteUrl } from '@/actions/remote/file';
import { buildProfileImageUrlFromUser } from '@/actions/remote/profile';
import { GalleryInit } from '@/components/gallery/GalleryInit';
import { openGalleryAtIndex } from '@/components/gallery/open_gallery';
import { useGalleryItem } from '@/components/gallery/use_gallery_item';
import { UnseenText } from '@/components/UnseenText';
import type { UserModel } from '@/database/models/user';
import { useIsTablet } from '@/hooks/device';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { generateId } from '@/utils/identifier';
import { quietText } from '@/utils/theme/color';
import { displayUsername } from '@/utils/user/user';
import { UserProfileAvatar } from './UserProfileAvatar';
import { type AdminRoles, UserProfileTag } from './UserProfileTag';

interface Props extends AdminRoles {
  user: UserModel;
  /**
   * Is not a name but the setting for how names are formed: it is passed on as
   * `teammateNameDisplay`.
   */
  teammateDisplayName: string;
  hideGuestTags: boolean;
  /** Is drawn above the picture and name. */
  headerText?: string;
  imageSize?: number;
  enablePostIconOverride?: boolean;
  enablePostUsernameOverride?: boolean;
  /** The picture and name that a webhook has set, which replace those of its owner. */
  userIconOverride?: string;
  usernameOverride?: string;
}

/**
 * The heading's least height. Its margin below adds 20, so it takes at least 50, and 70 on a
 * tablet.
 */
export const HEADER_TEXT_HEIGHT = 30;

const VIEW_PICTURE = { id: t('user_profile.view_picture'), defaultMessage: 'View the picture of {name}' };

/** The upper part of a sheet about a user: picture, tag and names. */
export function UserProfileTitle(props: Props) {
  const { user, headerText, userIconOverride, usernameOverride, isSystemAdmin, isTeamAdmin, isChannelAdmin } = props;
  const { locale } = useIntl();
  const styles = getStyleSheet(useTheme());
  // On a tablet whatever comes first gets 20 of space above: the heading, or the row if there is
  // no heading.
  const isTablet = useIsTablet();
  const override = props.enablePostUsernameOverride && usernameOverride;
  // An override that is switched off or empty falls through to the user's own name.
  const name =
    override ||
    displayUsername(user, { locale, teammateNameDisplay: props.teammateDisplayName, useFallbackUsername: false });
  const isOneLine = Boolean(override) || name === user.username;
  return (
    <>
      {Boolean(headerText) && (
        <Text role="heading" numberOfLines={1} style={[styles.heading, isTablet && styles.firstOnTablet]}>
          {headerText}
        </Text>
      )}
      <View style={[styles.row, isTablet && !headerText && styles.firstOnTablet]}>
        <Picture {...props} name={name} />
        <View style={styles.names}>
          <UserProfileTag
            {...{ isSystemAdmin, isTeamAdmin, isChannelAdmin }}
            isBot={user.isBot || Boolean(userIconOverride || usernameOverride)}
            showGuestTag={user.isGuest && !props.hideGuestTags}
          />
          <Text numberOfLines={1} style={styles.name}>
            {isOneLine ? `@${name}` : name}
          </Text>
          {!isOneLine && <Text numberOfLines={1} style={styles.username}>{`@${user.username}`}</Text>}
        </View>
      </View>
    </>
  );
}

/** A press opens the picture in the gallery. */
function Picture({ name, user, imageSize, enablePostIconOverride, userIconOverride }: Props & { name: string }) {
  const { formatMessage } = useIntl();
  const serverUrl = useServerUrl();
  // `GalleryInit`, the item and the opening call must all use this same identifier. The user's id
  // keeps the galleries of different users apart.
  const galleryIdentifier = `${user.id}-avatarPreview`;
  // The ref travels through `UserProfileAvatar` and `ProfilePicture` to the photo itself. It is
  // attached only while a photo is drawn, not when an icon stands in for it.
  const { ref, onGestureEvent } = useGalleryItem(galleryIdentifier, 0, () => {
    const { id, lastPictureUpdate } = user;
    // The same condition as in `UserProfileAvatar`, so that the gallery shows the picture that was
    // pressed.
    const override = enablePostIconOverride && userIconOverride;
    const uri = override || buildAbsoluteUrl(serverUrl, buildProfileImageUrlFromUser(serverUrl, user));
    // Type and size are fixed values, not read from the image; an override is described by them as
    // well.
    const picture = { type: 'avatar', mime_type: 'image/png', width: 400, height: 400 } as const;
    // Without an address the gallery stays closed. `authorId` remains the user's id even for an
    // override; only the item's own id differs.
    if (uri)
      openGalleryAtIndex(galleryIdentifier, 0, {
        // With the user's id, saving would save the user's own picture.
        items: [{ ...picture, id: override ? generateId('uid') : id, uri, name, lastPictureUpdate, authorId: id }],
      });
  });
  // The unseen text gives the button a name, such as "View the picture of Ann Archer", since a
  // picture alone has none.
  return (
    <GalleryInit galleryIdentifier={galleryIdentifier}>
      <Pressable role="button" onPress={onGestureEvent}>
        <UnseenText>{formatMessage(VIEW_PICTURE, { name })}</UnseenText>
        <UserProfileAvatar {...{ user, imageSize, enablePostIconOverride, userIconOverride }} forwardRef={ref} />
      </Pressable>
    </GalleryInit>
  );
}

/**
 * `names` takes the width that the picture and the gap of 24 leave over, and is centred beside the
 * picture, whether it holds one line or a tag and two.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  heading: {
    ...typography('Heading', 600, 'SemiBold'),
    color: centerChannelColor,
    flexShrink: 0,
    marginBottom: 20,
    minHeight: HEADER_TEXT_HEIGHT,
  },
  row: { flexDirection: 'row', gap: 24, marginBottom: 20 },
  firstOnTablet: { marginTop: 20 },
  names: { flex: 1, justifyContent: 'center' },
  name: { ...typography('Heading', 600, 'SemiBold'), color: centerChannelColor, textAlign: 'left' },
  username: { ...typography('Body', 200), color: quietText(centerChannelColor) },
}));
