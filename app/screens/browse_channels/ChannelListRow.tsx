/*
 * Draws one pressable line of a channel list: an icon for the channel's kind, its name, its
 * purpose if it has one and, on request, a mark of selection. The row keeps no state: whether it
 * is selected comes from the parent, and a press hands the whole channel back to it.
 */
import { Pressable, Text, View } from 'react-native';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { ApiChannel } from '@/types/channel';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  channel: ApiChannel;
  onPress: (channel: ApiChannel) => void;
  /** Whether the row shows a mark for being selected or not. */
  selectable?: boolean;
  selected?: boolean;
}

export function ChannelListRow({ channel, onPress, selectable = false, selected = false }: Props) {
  const styles = getStyleSheet(useTheme());
  const { delete_at, display_name, name, purpose, shared } = channel;
  // Built from `name`, not from the title on the screen: a channel named `boats` gets an id that
  // ends in `channel_item.boats`, and its title the same with `.display_name` added.
  const testID = `browse_channels.custom_list.channel_item.${name}`;
  // Applies only while `delete_at` is 0 or absent. An archived channel gets the archive icon
  // below, even if it is shared.
  const kind = shared ? 'circle-multiple-outline' : 'globe';
  return (
    <Pressable
      role="button"
      onPress={() => onPress(channel)}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
      testID={testID}
    >
      <GlimmarkIcon name={delete_at ? 'archive-outline' : kind} size={20} style={styles.icon} />
      <View style={styles.texts}>
        <Text style={styles.name} testID={`${testID}.display_name`}>
          {display_name}
        </Text>
        {Boolean(purpose) && (
          <Text numberOfLines={1} style={styles.purpose}>
            {purpose}
          </Text>
        )}
      </View>
      {selectable && (
        <GlimmarkIcon
          name={selected ? 'check-circle' : 'circle-outline'}
          size={28}
          style={selected ? styles.selected : styles.unselected}
        />
      )}
    </Pressable>
  );
}

/**
 * `texts` takes the width that is left, which keeps the mark at the row's right end.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, centerChannelColor }) => ({
  row: { alignItems: 'center', flexDirection: 'row', paddingHorizontal: 20, paddingVertical: 9 },
  pressed: { backgroundColor: changeOpacity(buttonBg, 0.08) },
  icon: { color: changeOpacity(centerChannelColor, 0.56) },
  texts: { flex: 1, marginLeft: 16 },
  name: { ...typography('Body', 200), color: centerChannelColor },
  purpose: { ...typography('Body', 75), color: changeOpacity(centerChannelColor, 0.64) },
  selected: { color: buttonBg },
  unselected: { color: centerChannelColor },
}));
