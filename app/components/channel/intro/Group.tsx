/*
 * Lays out a wrapping, centred row of round pictures that overlap their neighbours. The numbers
 * depend on one another: the ring is drawn inside the full size, and the row's width follows from
 * size and overlap.
 */
import { View } from 'react-native';
import { ProfileImage } from '@/components/user/ProfileImage';
import type { UserModel } from '@/database/models/user';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';

const SIZE = 72;
/**
 * The ring takes its width from the picture: 72 - 2 * 2 leaves 68 for the image.
 */
const BORDER = 2;
/**
 * Half of it is a negative margin on either side, so each picture advances the row by 48.
 */
const OVERLAP = 24;
/**
 * Caps the row at 5 * (72 - 24) = 240, so a sixth picture wraps.
 */
const PER_ROW = 5;

/** The pictures of several people, each overlapping the one before. */
export function Group({ users }: { users: readonly UserModel[] }) {
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.group}>
      {users.map((user) => (
        <View key={user.id} style={styles.picture}>
          <ProfileImage author={user} size={SIZE - 2 * BORDER} />
        </View>
      ))}
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg }) => ({
  group: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'center',
    maxWidth: PER_ROW * (SIZE - OVERLAP),
    rowGap: 12,
  },
  picture: {
    borderColor: centerChannelBg,
    borderRadius: SIZE / 2,
    borderWidth: BORDER,
    marginHorizontal: -OVERLAP / 2,
  },
}));
