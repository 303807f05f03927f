/*
 * Shows the picked items as chips that can be removed one by one, and takes up no room while
 * nothing is picked. It keeps no state, so a chip disappears only when the owner passes a new
 * list.
 */
import { ScrollView } from 'react-native';
import type { SelectableItem } from '@/components/form/selected_items';
import { SelectedChip } from '@/components/user_list/SelectedChip';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';
import { keyOf } from './selected_items';

interface Props {
  items: readonly SelectableItem[];
  onRemove: (item: SelectableItem) => void;
}

export function SelectedItems({ items, onRemove }: Props) {
  const styles = getStyleSheet(useTheme());
  if (!items.length) return null;
  return (
    <ScrollView contentContainerStyle={styles.chips} style={styles.area}>
      {items.map((item) => (
        <SelectedChip
          key={keyOf(item)}
          id={keyOf(item)}
          onRemove={() => onRemove(item)}
          testID={`integration_selector.selected.${keyOf(item)}`}
          text={getText(item)}
        />
      ))}
    </ScrollView>
  );
}

function getText(item: SelectableItem) {
  if ('username' in item) return item.username;
  return 'display_name' in item ? item.display_name : item.text;
}

/**
 * Without growing or shrinking, the area is as high as its chips, up to 100, and scrolls beyond
 * that. The rest of the screen is left to the list.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  area: {
    borderBottomColor: changeOpacity(centerChannelColor, 0.12),
    borderBottomWidth: 1,
    flexGrow: 0,
    flexShrink: 0,
    maxHeight: 100,
  },
  chips: { flexDirection: 'row', flexWrap: 'wrap', paddingHorizontal: 12, paddingTop: 8 },
}));
