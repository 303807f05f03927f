import { useState } from 'react';
import { Image, Pressable, StyleSheet, View } from 'react-native';
import { buildAbsoluteUrl } from '@/actions/remote/file';
import { AnotherTry } from '@/components/picture/AnotherTry';
import { dimsOnPress } from '@/components/press_feedback';
import { ProfilePicture } from '@/components/user/ProfilePicture';
import { PROFILE_PICTURE_EMOJI_SIZE, PROFILE_PICTURE_SIZE } from '@/constants/view';
import type { PostModel } from '@/database/models/post';
import { useServerUrl } from '@/hooks/server_context';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { webPictureAddress } from '@/utils/file/picture_address';
import { isFromWebhook } from '@/utils/post/post';
import { ensureString } from '@/utils/values';
import type { PostRow } from './post_row';
import { useAuthorProfile } from './use_author_profile';

/** The picture of a post's author, or the one that a webhook has set. */
export function Avatar({ row: { post, author, settings }, location }: { row: PostRow; location: string }) {
  const openProfile = useAuthorProfile(post, location);
  const isWebhook = isFromWebhook(post);
  if (isWebhook && settings.enablePostIconOverride && post.props?.use_user_icon !== 'true') {
    return <WebhookIcon post={post} />;
  }
  const picture = <ProfilePicture author={author} iconSize={24} size={PROFILE_PICTURE_SIZE} />;
  if (isWebhook || !author) return picture;
  return (
    <Pressable
      aria-hidden // the name beside it opens the same profile
      onPress={openProfile}
      style={dimsOnPress(touchArea.picture)}
      tabIndex={-1}
      testID={`post_avatar.${author.id}`}
    >
      {picture}
    </Pressable>
  );
}

function WebhookIcon({ post: { props } }: { post: PostModel }) {
  const styles = getStyleSheet(useTheme());
  const serverUrl = useServerUrl();
  const [failedUri, setFailedUri] = useState<string>();
  const uri = webPictureAddress(buildAbsoluteUrl(serverUrl, ensureString(props?.override_icon_url)));
  return (
    <View style={styles.frame} testID="post_avatar.webhook">
      {uri && uri !== failedUri ? (
        <Image
          onError={() => setFailedUri(uri)}
          source={{ uri }}
          style={props?.override_icon_emoji ? styles.emoji : styles.picture}
        />
      ) : (
        <GlimmarkIcon name="webhook" size={PROFILE_PICTURE_SIZE} style={styles.glyph} />
      )}
      {failedUri && <AnotherTry onReconnection={() => setFailedUri(undefined)} />}
    </View>
  );
}

// The padding makes the area larger that can be pressed.
const touchArea = StyleSheet.create({ picture: { margin: -6, padding: 6 } });

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => {
  const full = { height: PROFILE_PICTURE_SIZE, width: PROFILE_PICTURE_SIZE };
  return {
    frame: { ...full, alignItems: 'center', justifyContent: 'center' },
    picture: { ...full, borderRadius: PROFILE_PICTURE_SIZE / 2 },
    emoji: { height: PROFILE_PICTURE_EMOJI_SIZE, width: PROFILE_PICTURE_EMOJI_SIZE },
    glyph: { color: centerChannelColor },
  };
});
