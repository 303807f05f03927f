import { type ComponentRef, type Ref, useState } from 'react';
import { Image, View } from 'react-native';
import { buildAbsoluteUrl } from '@/actions/remote/file';
import { buildProfileImageUrlFromUser } from '@/actions/remote/profile';
import { AnotherTry } from '@/components/picture/AnotherTry';
import type { GlyphName } from '@/constants/glyphs';
import { ACCOUNT_OUTLINE_IMAGE } from '@/constants/profile';
import type { UserModel } from '@/database/models/user';
import { useServerUrl } from '@/hooks/server_context';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromSize, makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import type { ApiUser } from '@/types/user';
import { pictureAddress } from '@/utils/file/picture_address';
import { changeOpacity } from '@/utils/theme/color';

export interface ProfileImageProps {
  author?: UserModel | ApiUser;
  size: number;
  /** The size of the icon that is drawn if there is no photo. */
  iconSize?: number;
  /** Replaces the user's own picture. */
  source?: GlyphName | { uri: string };
  /** The URL of the user's server, if it isn't the one on screen. */
  url?: string;
  /** The ref of the photo, for a gallery that opens from it. */
  forwardRef?: Ref<ComponentRef<typeof Image>>;
}

/**
 * A user's round picture, or an icon on the same ground if it can't be loaded. When the user changes the photo its address changes too, so
 * the new one is loaded at once.
 */
export function ProfileImage({ author, size, iconSize = size, source, url, forwardRef }: ProfileImageProps) {
  const styles = getStyleSheet(useTheme());
  const currentUrl = useServerUrl();
  const [failed, setFailed] = useState<string>();
  const address = typeof source === 'string' ? undefined : (source?.uri ?? addressOf(url || currentUrl, author));
  if (!author || address === undefined || address === failed) {
    const name = typeof source === 'string' ? source : ACCOUNT_OUTLINE_IMAGE;
    return (
      <>
        <View style={[styles.photo, styles.icon, getSizes(size).photo]}>
          <GlimmarkIcon name={name} size={iconSize} style={styles.glyph} />
        </View>
        {failed && <AnotherTry onReconnection={() => setFailed(undefined)} />}
      </>
    );
  }
  return (
    <Image
      key={address}
      {...(forwardRef && { ref: forwardRef })}
      onError={() => setFailed(address)}
      source={{ uri: pictureAddress(address) }}
      style={[styles.photo, getSizes(size).photo]}
    />
  );
}

const addressOf = (serverUrl: string, author: ProfileImageProps['author']) =>
  author && buildAbsoluteUrl(serverUrl, buildProfileImageUrlFromUser(serverUrl, author));

const getSizes = makeStyleSheetFromSize((size) => ({ photo: { borderRadius: size / 2, height: size, width: size } }));

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => ({
  icon: { alignItems: 'center', justifyContent: 'center' },
  glyph: { color: changeOpacity(centerChannelColor, 0.48) },
  photo: { backgroundColor: centerChannelBg },
}));
