import { useEffect } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { fetchStatusInBatch } from '@/actions/remote/status';
import { useServerUrl } from '@/hooks/server_context';
import { makeStyleSheetFromSize } from '@/theme/style_sheet';
import { isBot } from '@/utils/user/user';
import { ProfileImage, type ProfileImageProps } from './ProfileImage';
import { ProfileStatus } from './ProfileStatus';

interface Props extends Omit<ProfileImageProps, 'size'> {
  size?: number;
  /** Is ignored for bots, which have no status. */
  showStatus?: boolean;
  statusSize?: number;
  statusStyle?: StyleProp<ViewStyle>;
  containerStyle?: StyleProp<ViewStyle>;
  testID?: string;
}

/** A user's picture with a badge for the status, such as "online". */
export function ProfilePicture(props: Props) {
  const { showStatus = true, statusSize = 14, statusStyle, containerStyle, testID, ...imageProps } = props;
  const { author, url, size = 64 } = imageProps;
  const currentUrl = useServerUrl();
  const present = author && showStatus && !isBot(author) ? author : undefined;

  // biome-ignore lint/correctness/useExhaustiveDependencies: it fetches once for each user. The answer changes the user's record.
  useEffect(() => {
    if (present && !present.status) fetchStatusInBatch(url || currentUrl, present.id);
  }, [present?.id]);

  return (
    <View style={[getSizes(size).container, containerStyle]} testID={testID}>
      <ProfileImage {...imageProps} size={size} />
      {present?.status && <ProfileStatus status={present.status} statusSize={statusSize} statusStyle={statusStyle} />}
    </View>
  );
}

const getSizes = makeStyleSheetFromSize((size) => ({
  container: { alignItems: 'center', height: size, justifyContent: 'center', width: size },
}));
