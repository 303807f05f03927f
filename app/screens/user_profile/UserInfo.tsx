import { trueNow } from '@platform/device/clock';
import { useEffect, useState } from 'react';
import { useIntl } from 'react-intl';
import { ScrollView, Text, View } from 'react-native';
import { type CustomAttribute, fetchCustomAttributes } from '@/actions/remote/profile';
import { useIsCopyProtected } from '@/components/markdown/use_copy_sheet';
import { CustomStatusEmoji } from '@/components/user/CustomStatusEmoji';
import { CustomStatusExpiry } from '@/components/user/CustomStatusExpiry';
import { CustomStatusText } from '@/components/user/CustomStatusText';
import { useSafeAreaInsets } from '@/hooks/device';
import { useLabelSide } from '@/hooks/label_side';
import { useServerUrl } from '@/hooks/server_context';
import { useAsOfNow } from '@/hooks/use_as_of_now';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { UserCustomStatus } from '@/types/user';
import { quietText } from '@/utils/theme/color';
import { formatTimeOfDay } from '@/utils/time/time_text';
import { sortCustomProfileAttributes } from '@/utils/user/user';
import type { ProfileParts } from './profile_parts';

interface Props extends ProfileParts {
  userId: string;
  isMilitaryTime: boolean;
  /** Whether the server has custom profile attributes. */
  hasAttributes: boolean;
}

export function UserInfo({ customStatus, nickname, position, timezone, isMilitaryTime, ...props }: Props) {
  const intl = useIntl();
  const { bottom } = useSafeAreaInsets();
  const attributes = useCustomAttributes(props);
  const localTime = useAsOfNow(() => timezone && formatTimeOfDay(intl, trueNow(), { timezone, isMilitaryTime }));
  const details = [
    { id: 'nickname', name: intl.formatMessage(NICKNAME), value: nickname },
    { id: 'position', name: intl.formatMessage(POSITION), value: position },
    { id: 'local_time', name: intl.formatMessage(LOCAL_TIME), value: localTime },
    ...attributes,
  ];
  return (
    <ScrollView contentContainerStyle={{ paddingBottom: bottom + 12 }} testID="user_profile.details">
      {customStatus && <UserProfileCustomStatus customStatus={customStatus} />}
      {details.map(({ id, name, value }) =>
        value ? <UserProfileLabel key={id} title={name} description={value} /> : null,
      )}
    </ScrollView>
  );
}

const NICKNAME = { id: t('channel_info.nickname'), defaultMessage: 'Nickname' };
const POSITION = { id: t('channel_info.position'), defaultMessage: 'Position' };
const LOCAL_TIME = { id: t('channel_info.local_time'), defaultMessage: 'Local Time' };

function useCustomAttributes({ userId, hasAttributes }: Pick<Props, 'userId' | 'hasAttributes'>) {
  const serverUrl = useServerUrl();
  const [attributes, setAttributes] = useState<CustomAttribute[]>([]);
  useEffect(() => {
    if (!hasAttributes) return;
    let isLatest = true;
    void fetchCustomAttributes(serverUrl, userId, { filterEmpty: true }).then((answer) => {
      if (isLatest) setAttributes(Object.values(answer.attributes).sort(sortCustomProfileAttributes));
    });
    return () => {
      isLatest = false;
    };
  }, [serverUrl, userId, hasAttributes]);
  return hasAttributes ? attributes : [];
}

function UserProfileLabel({ title, description }: { title: string; description: string }) {
  const styles = getStyleSheet(useTheme());
  const mayCopy = !useIsCopyProtected();
  return (
    <View style={styles.detail}>
      <Text numberOfLines={1} style={[styles.title, styles.third, useLabelSide()]}>
        {title}
      </Text>
      <Text selectable={mayCopy} style={[styles.value, styles.twoThirds]}>
        {description}
      </Text>
    </View>
  );
}

function UserProfileCustomStatus({ customStatus }: { customStatus: UserCustomStatus }) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const { duration, expires_at, text = '' } = customStatus;
  return (
    <View style={styles.status}>
      <Text style={styles.title}>
        {`${formatMessage({ id: t('user_profile.custom_status'), defaultMessage: 'Custom Status' })} `}
        {duration && expires_at ? (
          <CustomStatusExpiry
            time={expires_at}
            theme={theme}
            textStyles={styles.expiry}
            showPrefix="lowerCase"
            withinBrackets
          />
        ) : null}
      </Text>
      <View style={styles.statusLine}>
        <CustomStatusEmoji customStatus={customStatus} emojiSize={24} />
        <CustomStatusText text={text} textStyle={[styles.value, styles.twoThirds]} />
      </View>
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => {
  const title = { ...typography('Body', 100, 'SemiBold'), color: quietText(centerChannelColor) };
  return {
    detail: { alignItems: 'baseline', flexDirection: 'row', gap: 12, paddingVertical: 10 },
    third: { flex: 1 },
    twoThirds: { flex: 2 },
    title,
    value: { ...typography('Body', 200), color: centerChannelColor },
    status: { gap: 4, paddingVertical: 8 },
    statusLine: { alignItems: 'center', flexDirection: 'row', gap: 8 },
    expiry: { ...title, ...typography('Body', 100) },
  };
});
