/*
 * Shows a round picture of the person who shared an item, or an outlined account icon if there is
 * no usable address or the picture fails to load.
 */
import { useState } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { buildAbsoluteUrl } from '@/actions/remote/file';
import { buildProfileImageUrlFromUser } from '@/actions/remote/profile';
import type { UserModel } from '@/database/models/user';
import { useServerUrl } from '@/hooks/server_context';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { webPictureAddress } from '@/utils/file/picture_address';

const SIZE = 32;

export function Avatar({ author, overrideIconUrl }: { author?: UserModel; overrideIconUrl?: string }) {
  const serverUrl = useServerUrl();
  // Keeps the address that failed, not a flag. If the item changes from a to b after a failed, b
  // differs from `failed` and is tried at once, with no reset.
  const [failed, setFailed] = useState<string>();
  // An empty override counts as none, so the author's own picture is used.
  const path = overrideIconUrl || (author && buildProfileImageUrlFromUser(serverUrl, author));
  const uri = path && webPictureAddress(buildAbsoluteUrl(serverUrl, path));
  return (
    <View style={styles.ground} testID="gallery.footer.avatar">
      {uri && uri !== failed ? (
        <Image key={uri} source={{ uri }} onError={() => setFailed(uri)} style={styles.picture} />
      ) : (
        <GlimmarkIcon name="account-outline" size={SIZE} color="rgba(255, 255, 255, 0.48)" />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  ground: { backgroundColor: 'rgba(255, 255, 255, 0.08)', borderRadius: SIZE / 2, overflow: 'hidden' },
  picture: { height: SIZE, width: SIZE },
});
