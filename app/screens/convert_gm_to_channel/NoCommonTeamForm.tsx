import { useIntl } from 'react-intl';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/components/Button';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { popTopScreen } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import { MessageBox } from './MessageBox';

export function NoCommonTeamForm({ componentId }: { componentId: string }) {
  const { formatMessage } = useIntl();
  const goBack = usePreventDoubleTap(() => popTopScreen(componentId));
  return (
    <View style={styles.form}>
      <MessageBox type="danger" header={formatMessage(HEADER)} body={formatMessage(BODY)} />
      <Button onPress={goBack} size="lg" text={formatMessage(BACK)} theme={useTheme()} />
    </View>
  );
}

const HEADER = {
  id: t('channel_info.convert_gm_to_channel.warning.no_teams.header'),
  defaultMessage: 'Unable to convert to a channel because group members are part of different teams',
};
const BODY = {
  id: t('channel_info.convert_gm_to_channel.warning.no_teams.body'),
  defaultMessage:
    'Group Message cannot be converted to a channel because members are not a part of the same team. Add all members to a single team to convert this group message to a channel.',
};
const BACK = { id: t('generic.back'), defaultMessage: 'Back' };

const styles = StyleSheet.create({ form: { gap: 24, paddingHorizontal: 20, paddingVertical: 24 } });
