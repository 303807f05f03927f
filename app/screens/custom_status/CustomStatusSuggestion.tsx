import { useIntl } from 'react-intl';
import { Pressable, View } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { ClearButton } from '@/components/user/ClearButton';
import { CustomStatusEmoji } from '@/components/user/CustomStatusEmoji';
import { CustomStatusText } from '@/components/user/CustomStatusText';
import { CST, CustomStatusDurationEnum } from '@/constants/custom_status';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized } from '@/theme/typography';
import type { UserCustomStatus } from '@/types/user';
import { changeOpacity } from '@/utils/theme/color';
import { knownDuration } from './working_status';

export interface SuggestionProps {
  isExpirySupported: boolean;
  handleSuggestionClick: (status: UserCustomStatus) => void;
  /** If given, the row has a button that removes the status from the list. */
  handleClear?: (status: UserCustomStatus) => void;
}

export function CustomStatusSuggestion({
  status,
  handleClear,
  ...props
}: SuggestionProps & { status: UserCustomStatus }) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  const take = usePreventDoubleTap(() => props.handleSuggestionClick(status));
  const { text = '' } = status;
  const duration = knownDuration(status.duration);
  const showsDuration = props.isExpirySupported && duration && duration !== CustomStatusDurationEnum.DATE_AND_TIME;
  const remove = formatMessage({ id: t('mobile.manage_members.remove'), defaultMessage: 'Remove' });
  return (
    <View style={styles.row}>
      <Pressable role="button" onPress={take} style={dimsOnPress(styles.status)}>
        <View style={styles.emoji}>
          <CustomStatusEmoji customStatus={status} emojiSize={20} />
        </View>
        <View style={styles.texts}>
          <CustomStatusText text={text} textStyle={styles.text} />
          {showsDuration && <CustomStatusText text={formatMessage(CST[duration])} textStyle={styles.duration} />}
        </View>
      </Pressable>
      {handleClear && status.expires_at ? (
        <ClearButton label={`${remove}: ${text}`} handlePress={() => handleClear(status)} iconName="close" size={18} />
      ) : null}
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  row: { alignItems: 'center', flexDirection: 'row', paddingLeft: 4, paddingRight: 8 },
  status: { alignItems: 'center', flex: 1, flexDirection: 'row', minHeight: 50, paddingVertical: 10 },
  emoji: { alignItems: 'center', width: textSized(48) },
  texts: { flex: 1, gap: 2 },
  text: { color: centerChannelColor },
  duration: { color: changeOpacity(centerChannelColor, 0.6), fontSize: 15 },
}));
