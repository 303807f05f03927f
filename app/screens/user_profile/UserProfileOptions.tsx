import { focusFrontScreen } from '@platform/navigation/use_returning_focus';
import { useState } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet, View } from 'react-native';
import { notePlace } from '@/actions/local/place';
import { switchToChannelById } from '@/actions/remote/channel_switch';
import { createDirectChannel } from '@/actions/remote/direct_channel';
import { reachServer } from '@/actions/remote/gate';
import { Button } from '@/components/Button';
import { Loading } from '@/components/Loading';
import { OPTIONS_HEIGHT, OptionBox } from '@/components/option/OptionBox';
import { Events, Screens } from '@/constants';
import { useDatabase } from '@/hooks/database_context';
import { useServerUrl } from '@/hooks/server_context';
import { useOneRequest } from '@/hooks/use_one_request';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import { textSized } from '@/theme/typography';
import { alertNoDirectMessage } from '@/utils/alerts';
import { DeviceEvents } from '@/utils/device_events';

interface Props {
  location: string;
  type: 'all' | 'message';
  userId: string;
  username: string;
}

export function UserProfileOptions({ location, type, userId, username }: Props) {
  const intl = useIntl();
  const { formatMessage } = intl;
  const theme = useTheme();
  const serverUrl = useServerUrl();
  const database = useDatabase();

  const requests = useOneRequest();
  const [isOpening, setOpening] = useState(false);
  const mention = () =>
    requests.run(async () => {
      await dismissBottomSheet(Screens.USER_PROFILE);
      DeviceEvents.emit(Events.SEND_TO_POST_DRAFT, { location, text: `@${username}` });
    });
  const sendMessage = () =>
    requests.run(async () => {
      setOpening(true);
      const isStillThere = await notePlace(database);
      const { data: channel, error } = await createDirectChannel(serverUrl, userId);
      setOpening(false);
      if (error) return alertNoDirectMessage(intl, error, username);
      if (!(await isStillThere())) return;
      await dismissBottomSheet(Screens.USER_PROFILE);
      focusFrontScreen();
      if (await reachServer(serverUrl, 'Server Switch')) await switchToChannelById(serverUrl, channel.id);
    });

  if (isOpening) return <Loading containerStyle={[styles.options, styles.opening]} />;
  if (type === 'message') {
    return (
      <Button
        theme={theme}
        size="lg"
        emphasis="tertiary"
        iconName="send"
        iconSize={24}
        text={formatMessage({ id: t('channel_info.send_a_mesasge'), defaultMessage: 'Send a message' })}
        onPress={sendMessage}
        buttonContainerStyle={styles.options}
        testID="user_profile_options.send_message.option"
      />
    );
  }
  return (
    <View style={[styles.options, styles.row]}>
      <OptionBox
        iconName="send"
        text={formatMessage({ id: t('channel_info.send_mesasge'), defaultMessage: 'Send message' })}
        onPress={sendMessage}
        testID="user_profile_options.send_message.option"
      />
      <OptionBox
        iconName="at"
        text={formatMessage({ id: t('channel_info.mention'), defaultMessage: 'Mention' })}
        onPress={mention}
        testID="user_profile_options.mention.option"
      />
    </View>
  );
}

const styles = StyleSheet.create({
  options: { marginBottom: 20 },
  opening: { height: textSized(OPTIONS_HEIGHT), justifyContent: 'center' },
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
});
