import { Image, StyleSheet, View } from 'react-native';
import { buildAbsoluteUrl } from '@/actions/remote/file';
import { ProfileImage } from '@/components/user/ProfileImage';
import type { UserModel } from '@/database/models/user';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { webPictureAddress } from '@/utils/file/picture_address';

interface Props {
  author?: UserModel;
  fromWebhook: boolean;
  /** Whether the server lets integrations choose a picture. */
  isOverrideEnabled: boolean;
  /** The picture that the integration has chosen: a path on the server or another address. */
  overrideIconUrl?: string;
  serverUrl: string;
  /** Whether the integration shows the user's own picture instead. */
  useUserIcon: boolean;
}

const SIZE = 36;

export function NotificationIconView(props: Props) {
  const { author, fromWebhook, isOverrideEnabled, overrideIconUrl, serverUrl, useUserIcon } = props;
  if (fromWebhook && isOverrideEnabled && !useUserIcon) {
    const uri = overrideIconUrl && webPictureAddress(buildAbsoluteUrl(serverUrl, overrideIconUrl));
    return uri ? (
      <Picture uri={uri} />
    ) : (
      <View style={styles.circle}>
        <GlimmarkIcon name="webhook" size={SIZE} style={styles.glyph} />
      </View>
    );
  }
  return author ? <ProfileImage author={author} size={SIZE} url={serverUrl} /> : <Picture uri="/icon-192.png" />;
}

const Picture = ({ uri }: { uri: string }) => <Image source={{ uri }} style={styles.circle} />;

const styles = StyleSheet.create({
  circle: { borderRadius: SIZE / 2, height: SIZE, overflow: 'hidden', width: SIZE },
  glyph: { color: '#ffffff' },
});
