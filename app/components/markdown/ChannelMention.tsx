import { useIntl } from 'react-intl';
import { type StyleProp, Text, type TextStyle } from 'react-native';
import { openMentionedChannel } from '@/actions/remote/channel_mention';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { channelCandidates } from '@/utils/markdown/names';
import { secureGetFromRecord } from '@/utils/values';
import type { ChannelMentions } from './channel_mentions';
import { type MarkdownScope, useMarkdownScope } from './markdown_scope';
import { SignedName } from './SignedName';

interface Props {
  /** The name without the "~". It may end with "_" or "-" that don't belong to it. */
  channelName: string;
  channelMentions?: ChannelMentions;
  linkStyle?: StyleProp<TextStyle>;
  textStyle?: StyleProp<TextStyle>;
}

/** Draws a channel's display name. A press joins the channel if necessary, and opens it. */
export function ChannelMention({ channelName, channelMentions, linkStyle, textStyle }: Props) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const { channels, currentTeam } = useMarkdownScope();
  const channel = getChannelFromChannelName(channelName, channels, channelMentions);
  const open = usePreventDoubleTap(
    () => channel && openMentionedChannel(serverUrl, currentTeam?.id ?? '', { channel, intl }),
  );

  if (!channel)
    return (
      <Text dir="auto" style={textStyle}>
        ~{channelName}
      </Text>
    );
  return (
    <Text style={textStyle}>
      <Text dir="auto" role="link" onPress={open} style={linkStyle}>
        <SignedName sign="~" name={channel.displayName} />
      </Text>
      {channelName.slice(channel.name.length)}
    </Text>
  );
}

/**
 * Looks for the channel in the database, and then in what the server has sent with the post. The result's `name` is the
 * part of `written` that names the channel.
 */
function getChannelFromChannelName(written: string, stored: MarkdownScope['channels'], mentions?: ChannelMentions) {
  for (const name of channelCandidates(written)) {
    const told = secureGetFromRecord(mentions, name);
    const channel = stored.get(name) ?? (told && { id: told.id, name, displayName: told.display_name });
    if (channel) return channel;
  }
  return undefined;
}
