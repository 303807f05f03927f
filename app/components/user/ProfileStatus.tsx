import { Platform } from '@platform/react_native/platform';
import { type MessageDescriptor, useIntl } from 'react-intl';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { General } from '@/constants';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { secureGetFromRecord } from '@/utils/values';
import { UserStatus } from './UserStatus';

interface Props {
  status: string;
  statusSize: number;
  statusStyle?: StyleProp<ViewStyle>;
}

const OFFLINE = { id: t('user_status.offline'), defaultMessage: 'Offline' };
const TEXTS: Readonly<Record<string, MessageDescriptor>> = {
  [General.ONLINE]: { id: t('user_status.online'), defaultMessage: 'Online' },
  [General.AWAY]: { id: t('user_status.away'), defaultMessage: 'Away' },
  [General.DND]: { id: t('user_status.dnd'), defaultMessage: 'Do Not Disturb' },
};

/** The badge at the corner of a user's picture. */
export function ProfileStatus({ status, statusSize, statusStyle }: Props) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  return (
    <View style={[styles.badge, statusStyle, { borderRadius: statusSize / 2 }]}>
      <UserStatus
        label={formatMessage(secureGetFromRecord(TEXTS, status) ?? OFFLINE)}
        size={statusSize}
        status={status}
      />
    </View>
  );
}

/** How far it reaches out of the picture. */
const OFFSET = Platform.select({ ios: -3, default: -2 });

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
