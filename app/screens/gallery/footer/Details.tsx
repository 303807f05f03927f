/*
 * Shows up to two lines about an item: the name of the person who shared it, and below it the
 * channel. Both texts are translated as whole sentences with a placeholder, and each is cut off
 * after one line.
 */
import { useIntl } from 'react-intl';
import { StyleSheet, Text, View } from 'react-native';
import { t } from '@/i18n/messages';
import { typography } from '@/theme/typography';

interface Props {
  /**
   * If this is empty, the second line is left out altogether.
   */
  channelName: string;
  isDirectChannel: boolean;
  ownPost: boolean;
  userDisplayName: string;
}

const YOU = { id: t('channel_header.directchannel.you'), defaultMessage: '{displayName} (you)' };
const SHARED_IN = { id: t('gallery.footer.channel_name'), defaultMessage: 'Shared in {channelName}' };

export function Details({ channelName, isDirectChannel, ownPost, userDisplayName }: Props) {
  const { formatMessage } = useIntl();
  return (
    <View style={styles.lines}>
      <Text numberOfLines={1} style={styles.name}>
        {ownPost ? formatMessage(YOU, { displayName: userDisplayName }) : userDisplayName}
      </Text>
      {Boolean(channelName) && (
        <Text numberOfLines={1} style={styles.channel}>
          {formatMessage(SHARED_IN, { channelName: (isDirectChannel ? '@' : '~') + channelName })}
        </Text>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  lines: { flex: 1 },
  name: { ...typography('Body', 200, 'SemiBold'), color: '#fff' },
  channel: { ...typography('Body', 75), color: 'rgba(255, 255, 255, 0.56)' },
});
