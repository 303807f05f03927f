/*
 * Shows the other member of a direct message as a picture with a status, or as an archive icon
 * once their account is deleted. If only the id is known, it asks the server for the user after
 * the first render. The answer isn't used here: the user comes back as `author` when the parent
 * has them.
 */
import { useEffect } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { fetchUserByIdBatched } from '@/actions/remote/user';
import { ProfilePicture } from '@/components/user/ProfilePicture';
import type { UserModel } from '@/database/models/user';
import { useServerUrl } from '@/hooks/server_context';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity, clearGround } from '@/utils/theme/color';

interface Props {
  /** The id of the other member of the direct message. Without `author`, that user is fetched from the server. */
  authorId?: string;
  author?: UserModel;
  isOnCenterBg?: boolean;
  size: number;
  style?: StyleProp<ViewStyle>;
}

/** The picture of a direct message's other member. */
export function DmAvatar({ authorId, author, isOnCenterBg, size, style }: Props) {
  const styles = getStyleSheet(useTheme());
  const serverUrl = useServerUrl();

  // biome-ignore lint/correctness/useExhaustiveDependencies: it fetches the user only once.
  useEffect(() => {
    // The values at mount decide. With an `author` there is nothing to ask for, and one who
    // arrives later doesn't start a request.
    if (authorId && !author) fetchUserByIdBatched(serverUrl, authorId);
  }, []);

  // A missing author passes this check too, so the picture is drawn without one while the request
  // runs.
  if (author?.deleteAt) {
    return (
      <GlimmarkIcon
        name="archive-outline"
        size={24}
        style={[isOnCenterBg ? styles.glyphOnCenterBg : styles.glyph, style]}
      />
    );
  }
  return (
    <ProfilePicture
      author={author}
      containerStyle={style}
      size={size}
      statusSize={12}
      statusStyle={[styles.status, isOnCenterBg && styles.statusOnCenterBg]}
    />
  );
}

/**
 * `statusOnCenterBg` is applied after `status` and replaces only its ground; the border width of 0
 * stays.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor, sidebarBg, sidebarText }) => ({
  glyph: { color: changeOpacity(sidebarText, 0.4) },
  glyphOnCenterBg: { color: changeOpacity(centerChannelColor, 0.72) },
  status: { backgroundColor: clearGround(sidebarBg, centerChannelBg), borderWidth: 0 },
  statusOnCenterBg: { backgroundColor: centerChannelBg },
}));
