import { Platform } from '@platform/react_native/platform';
import { useIntl } from 'react-intl';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { makeStyleSheetFromSize, makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { presenceText } from './presence';
import { UserStatus } from './UserStatus';

interface Props {
  status: string;
  statusSize: number;
  statusStyle?: StyleProp<ViewStyle>;
}

/** The status badge at the corner of a user's picture. */
export function ProfileStatus({ status, statusSize, statusStyle }: Props) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  return (
    <View style={[styles.badge, statusStyle, getSizes(statusSize).badge]}>
      <UserStatus label={formatMessage(presenceText(status))} size={statusSize} status={status} />
    </View>
  );
}

/** The badge's distance from the edges of the picture. A negative one means that it reaches out. */
const OFFSET = Platform.select({ ios: -3, default: -2 });

const getSizes = makeStyleSheetFromSize((size) => ({ badge: { borderRadius: size / 2 } }));

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg }) => ({
  badge: {
    alignItems: 'center',
    backgroundColor: centerChannelBg,
    borderColor: centerChannelBg,
    borderWidth: 1,
    bottom: OFFSET,
    justifyContent: 'center',
    overflow: 'hidden',
    position: 'absolute',
    right: OFFSET,
  },
}));
