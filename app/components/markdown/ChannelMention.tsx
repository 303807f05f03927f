import { useIntl } from 'react-intl';
import { type StyleProp, Text, type TextStyle } from 'react-native';
import { openMentionedChannel } from '@/actions/remote/channel_mention';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { channelCandidates } from '@/utils/markdown/names';
import { secureGetFromRecord } from '@/utils/values';
import type { ChannelMentions } from './channel_mentions';
import { type MarkdownScope, useMarkdownScope } from './markdown_scope';

interface Props {
  /** Without the "~". It may end in "_" or "-" that aren't part of the channel's name. */
  channelName: string;
  channelMentions?: ChannelMentions;
  linkStyle?: StyleProp<TextStyle>;
  textStyle?: StyleProp<TextStyle>;
}

/** A channel by its display name. A press opens it, and joins it first where that is needed. */
export function ChannelMention({ channelName, channelMentions, linkStyle, textStyle }: Props) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const { channels, currentTeam } = useMarkdownScope();
  const channel = getChannelFromChannelName(channelName, channels, channelMentions);
  const open = usePreventDoubleTap(
    () => channel && openMentionedChannel(serverUrl, currentTeam?.id ?? '', { channel, intl }),
  );

  if (!channel) return <Text style={textStyle}>~{channelName}</Text>;
  return (
    <Text style={textStyle}>
      <Text role="link" onPress={open} style={linkStyle}>
        ~{channel.displayName}
      </Text>
      {channelName.slice(channel.name.length)}
    </Text>
  );
}

/** The team's stored channel wins over what the post tells. Its `name` is the one under which it was found. */
function getChannelFromChannelName(written: string, stored: MarkdownScope['channels'], mentions?: ChannelMentions) {
  for (const name of channelCandidates(written)) {
    const told = secureGetFromRecord(mentions, name);
    const channel = stored.get(name) ?? (told && { id: told.id, name, displayName: told.display_name });
    if (channel) return channel;
  }
  return undefined;
}
