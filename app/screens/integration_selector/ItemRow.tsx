/*
 * Draws one pressable row of the list and passes its item back on a press. Whether it looks and
 * behaves like a checkbox or a button depends on `selected` being defined, and whether it gets an
 * icon and a purpose depends on the item being a channel.
 */
import { Pressable, Text, View } from 'react-native';
import type { SelectableItem } from '@/components/form/selected_items';
import { General } from '@/constants';
import type { GlyphName } from '@/constants/glyphs';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { ApiChannel } from '@/types/channel';
import { changeOpacity, quietText } from '@/utils/theme/color';

interface Props {
  item: SelectableItem;
  onPress: (item: SelectableItem) => void;
  /** Whether the item is selected. Undefined if a press on it ends the selection at once. */
  selected?: boolean;
  testID: string;
}

/** A channel or an option. */
export function ItemRow({ item, onPress, selected, testID }: Props) {
  const styles = getStyleSheet(useTheme());
  // Channels are told from options by this property, as the items carry no tag of their kind.
  const channel = 'display_name' in item ? item : undefined;
  const mark = selected ? 'check-circle' : 'circle-outline';
  // `selected` has three states: undefined gives a button without a mark, false an empty circle
  // and true a checked one. A plain test for truth would take the circle from unselected rows.
  // `Boolean` keeps an empty purpose from ending up as a bare string inside a `View`.
  return (
    <Pressable
      role={selected === undefined ? 'button' : 'checkbox'}
      aria-checked={selected}
      onPress={() => onPress(item)}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
      testID={testID}
    >
      {selected !== undefined && (
        <GlimmarkIcon name={mark} size={28} style={[styles.mark, selected && styles.marked]} />
      )}
      {channel && <GlimmarkIcon name={getIconForChannel(channel)} size={20} style={styles.icon} />}
      <View style={styles.texts}>
        <Text style={styles.name}>{channel ? channel.display_name : 'text' in item && item.text}</Text>
        {Boolean(channel?.purpose) && (
          <Text numberOfLines={1} style={styles.purpose}>
            {channel?.purpose}
          </Text>
        )}
      </View>
    </Pressable>
  );
}

/**
 * The order matters, since several conditions can hold at once: a deleted channel that is also
 * shared and private gets the archive icon. A `delete_at` of 0 counts as not deleted.
 */
function getIconForChannel({ delete_at, shared, type }: ApiChannel): GlyphName {
  if (delete_at) return 'archive-outline';
  if (shared) return 'circle-multiple-outline';
  return type === General.PRIVATE_CHANNEL ? 'padlock' : 'globe';
}

const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, centerChannelColor }) => ({
  row: {
    alignItems: 'center',
    flexDirection: 'row',
    gap: 12,
    minHeight: 65,
    paddingHorizontal: 20,
    paddingVertical: 8,
  },
  pressed: { backgroundColor: changeOpacity(buttonBg, 0.08) },
  mark: { color: changeOpacity(centerChannelColor, 0.32) },
  marked: { color: buttonBg },
  icon: { color: changeOpacity(centerChannelColor, 0.56) },
  texts: { flex: 1 },
  name: { ...typography('Body', 200), color: centerChannelColor },
  purpose: { ...typography('Body', 75), color: quietText(centerChannelColor) },
}));
