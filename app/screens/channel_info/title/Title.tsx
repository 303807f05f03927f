/*
 * Observes the channel and picks the heading that suits its type, inside a container with common
 * margins. The chosen component gets the id and the name, and observes whatever else it needs
 * itself.
 */
import { View } from 'react-native';
import { General } from '@/constants';
import type { ChannelModel } from '@/database/models/channel';
import { observeChannel } from '@/database/queries/channel';
import { withObservables } from '@/hooks/with_observables';
import { useTheme } from '@/theme/theme_context';
import { DirectMessage } from './DirectMessage';
import { GroupMessage } from './GroupMessage';
import { PublicPrivate } from './PublicPrivate';
import { getTitleStyles } from './title_styles';

function TitleView({ channel }: { channel?: ChannelModel }) {
  const styles = getTitleStyles(useTheme());
  // Must stay below the hook call, since hooks may not be skipped between renders.
  if (!channel) return null;
  const Form = formOf(channel);
  return (
    <View style={styles.title}>
      <Form channelId={channel.id} displayName={channel.displayName} />
    </View>
  );
}

/** Names the channel, or the people of a direct or group message. */
export const Title = withObservables(['channelId'], ({ database, channelId }) => ({
  channel: observeChannel(database, channelId),
}))(TitleView);

/**
 * Returns components defined at module level, so React keeps the mounted heading while the type
 * stays the same.
 */
function formOf({ type }: ChannelModel) {
  if (type === General.DM_CHANNEL) return DirectMessage;
  return type === General.GM_CHANNEL ? GroupMessage : PublicPrivate;
}
