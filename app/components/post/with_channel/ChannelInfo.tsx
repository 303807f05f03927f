/*
 * Draws a line with the channel's name as a link, followed by the team's name behind a thin rule.
 * While the link is held, the name changes its colour and the rule disappears. A press switches to
 * the channel on the current server.
 */
import { memo, useState } from 'react';
import { Pressable, Text, View } from 'react-native';
import { switchToChannelById } from '@/actions/remote/channel_switch';
import { TouchMargin } from '@/components/TouchMargin';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import { changeOpacity, quietText } from '@/utils/theme/color';
import type { ChannelLine } from './channel_lines';

/** Names a post's channel and team. A press opens the channel. Without `channelId` the line is empty but as high. */
export const ChannelInfo = memo(function ChannelInfo({ channelId, channelName, teamName }: Partial<ChannelLine>) {
  const serverUrl = useServerUrl();
  const styles = getStyleSheet(useTheme());
  // Kept as state because the team's text, which lies outside the button, changes as well. A style
  // function of the `Pressable` couldn't reach it.
  const [isHeld, setHeld] = useState(false);
  // The type allows a missing id, though the button that calls this is only rendered with one.
  const open = usePreventDoubleTap(() => channelId && switchToChannelById(serverUrl, channelId));
  return (
    <View style={styles.line}>
      {Boolean(channelId) && (
        <Pressable
          role="link"
          onPress={open}
          onPressIn={() => setHeld(true)}
          onPressOut={() => setHeld(false)}
          style={[styles.channel, isHeld && styles.heldChannel]}
          testID="channel_info.channel"
        >
          <TouchMargin size={CHANNEL_MARGIN} />
          <Text numberOfLines={1} style={[styles.channelName, isHeld && styles.heldName]}>
            {channelName}
          </Text>
        </Pressable>
      )}
      {Boolean(teamName) && (
        <Text numberOfLines={1} style={[styles.team, isHeld && styles.withoutRule]} testID="channel_info.team">
          {teamName}
        </Text>
      )}
    </View>
  );
});

/**
 * There is no `bottom`, as the post follows directly below.
 */
const CHANNEL_MARGIN = { left: 12, right: 8, top: 10 };

/**
 * The fixed height doesn't depend on the content, so an empty line takes the same room. Both names
 * may shrink and are cut to one line. The rule is made transparent rather than removed, since
 * losing its width of 1 would shift the team's name while the channel is held.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, centerChannelColor }) => ({
  line: { alignItems: 'center', flexDirection: 'row', height: textSized(32), marginBottom: -4, paddingHorizontal: 12 },
  channel: { borderRadius: 4, flexShrink: 1, paddingHorizontal: 8, paddingVertical: 6, zIndex: 1 },
  heldChannel: { backgroundColor: changeOpacity(buttonBg, 0.08) },
  channelName: { ...typography('Body', 75, 'SemiBold'), color: centerChannelColor },
  heldName: { color: buttonBg },
  team: {
    ...typography('Body', 75),
    borderLeftColor: changeOpacity(centerChannelColor, 0.16),
    borderLeftWidth: 1,
    color: quietText(centerChannelColor),
    flexShrink: 1,
    paddingHorizontal: 8,
  },
  withoutRule: { borderLeftColor: 'transparent' },
}));
