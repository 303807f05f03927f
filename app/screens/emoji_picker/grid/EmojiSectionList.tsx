/*
 * Shows the laid-out headers and rows in a virtualized list and keeps it in step with the category
 * bar. The items carry their own index, offset and length, which serve for the list's layout, the
 * sticky headers, the jumps to a section and the search for the current one. Scrolling reports the
 * current section to the shared state and, near the end, asks for another page of custom emoji.
 * Stored pages come back through `customEmojis`, which lays out the sections anew.
 */
import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { FlatList, type NativeScrollEvent, StyleSheet, View } from 'react-native';
import { Loading } from '@/components/Loading';
import { EMOJIS_PER_ROW, EMOJIS_PER_ROW_TABLET, type SkinCode } from '@/constants/emoji';
import type { CustomEmojis } from '@/screens/emoji_picker/PickerEmoji';
import { mapCustomEmojiNames } from '@/utils/emoji/emoji';
import {
  resetEmojiCategoryBar,
  selectEmojiCategoryBarSection,
  setEmojiCategoryBarIcons,
  setEmojiCategoryBarSection,
  useEmojiCategoryBar,
} from './category_bar_state';
import { CATEGORY_BAR_HEIGHT, EmojiCategoryBar } from './EmojiCategoryBar';
import { EmojiRow } from './EmojiRow';
import { type DefaultChoice, ImageEmoji } from './ImageEmoji';
import { SectionHeader } from './SectionHeader';
import { type Item, layOutSections, ROW_HEIGHT, type Section } from './sections';
import { useCustomEmojiPages } from './use_custom_emoji_pages';

export interface SectionListProps extends DefaultChoice {
  customEmojis: CustomEmojis;
  customEmojisEnabled: boolean;
  /** The emoji used last come first. */
  recentEmojis: readonly string[];
  skinTone: SkinCode;
  isTablet: boolean;
  onEmojiPress: (name: string) => void;
}

/** All emoji in sections with sticky headers. Scrolling near the end loads more of the server's custom emoji. */
export function EmojiSectionList(props: SectionListProps) {
  const { customEmojis, customEmojisEnabled, file, imageUrl, isTablet, onEmojiPress } = props;
  const columns = isTablet ? EMOJIS_PER_ROW_TABLET : EMOJIS_PER_ROW;
  const { items, sections, height } = useSections(props, columns);
  const list = useCategoryBar(sections);
  // How far down, in pixels, the list should be filled. An empty list has height 0, so it asks for
  // a page without any scrolling.
  const [reach, setReach] = useState(0);
  // A new page makes `height` grow, and once it exceeds `reach` the loading pauses until the user
  // scrolls on.
  const isLoading = useCustomEmojiPages(customEmojis.length, { wantsMore: customEmojisEnabled && reach >= height });
  const lastOffset = sections.at(-1)?.offset ?? 0;

  // The extra pixel allows for fractions: at 999.6 a section at 1000 already counts as current.
  // Pulled above the top, the list has no such section, and -1 becomes 0.
  const follow = ({ contentOffset: { y }, layoutMeasurement }: NativeScrollEvent) => {
    setEmojiCategoryBarSection(
      Math.max(
        0,
        sections.findLastIndex(({ offset }) => offset <= y + 1),
      ),
    );
    // Half a list's height below the visible part. Before the last section it stays 0, which saves rendering.
    const ahead = y + 1.5 * layoutMeasurement.height;
    // With a list 600 high and the last section at 3000, this stays 0 until y reaches 2100.
    setReach(ahead < lastOffset ? 0 : ahead);
  };
  const renderItem = ({ item }: { item: Item }) => {
    if (item.type === 'section') return <SectionHeader section={item} />;
    if (item.type === 'row') return <EmojiRow columns={columns} names={item.names} onEmojiPress={onEmojiPress} />;
    return <ImageEmoji columns={columns} file={file} imageUrl={imageUrl} onEmojiPress={onEmojiPress} />;
  };
  return (
    <View style={[styles.container, !isTablet && styles.overFooter]}>
      <FlatList
        ref={list}
        contentContainerStyle={{ minHeight: `calc(100% + ${lastOffset}px)` }} // the last header can reach the top too
        data={items}
        getItemLayout={(_, index) => items[index] ?? { index, offset: height, length: 0 }}
        initialNumToRender={14}
        ListFooterComponent={isLoading ? Footer : undefined}
        onScroll={({ nativeEvent }) => follow(nativeEvent)}
        renderItem={renderItem}
        scrollEventThrottle={16}
        stickyHeaderIndices={sections.map(({ index }) => index)}
        style={styles.list}
        testID="emoji_picker.section_list"
        windowSize={5}
      />
      {isTablet && <EmojiCategoryBar />}
    </View>
  );
}

const Footer = () => <Loading containerStyle={styles.footer} themeColor="centerChannelColor" />;

function useSections(props: SectionListProps, columns: number) {
  const { customEmojis, customEmojisEnabled, recentEmojis, skinTone } = props;
  // A boolean, so that a new but equal `file` object doesn't cause a new layout.
  const hasDefault = Boolean(props.file ?? props.imageUrl);
  return useMemo(() => {
    const customNames = customEmojisEnabled ? mapCustomEmojiNames(customEmojis) : [];
    return layOutSections({ customNames, recentNames: recentEmojis, hasDefault, skinTone, columns });
  }, [customEmojis, customEmojisEnabled, recentEmojis, hasDefault, skinTone, columns]);
}

/** Gives the category bar its icons, and scrolls to the section that the user selects there. Returns the list's ref. */
function useCategoryBar(sections: readonly Section[]) {
  const list = useRef<FlatList<Item>>(null);
  const selectedIndex = useEmojiCategoryBar('selectedIndex');
  // Runs again when the sections change, since the bar's indexes refer to this very array.
  useEffect(() => setEmojiCategoryBarIcons(sections), [sections]);
  // The reset is the effect's cleanup, so it runs when the list unmounts and takes the icons from
  // the bar.
  useEffect(() => resetEmojiCategoryBar, []);
  useLayoutEffect(() => {
    if (selectedIndex === undefined) return;
    // Without animation, the sections in between don't light up one after another in the bar.
    list.current?.scrollToOffset({ offset: sections[selectedIndex]?.offset ?? 0, animated: false });
    // Set here too, since no scroll event comes if the list is already at that offset.
    setEmojiCategoryBarSection(selectedIndex);
    // Clearing it lets a second press on the same icon count as a change. The effect then runs
    // once more and returns at once.
    selectEmojiCategoryBarSection(undefined);
  }, [sections, selectedIndex]);
  return list;
}

const styles = StyleSheet.create({
  container: { flex: 1 },
  overFooter: { marginBottom: CATEGORY_BAR_HEIGHT },
  list: { overflowAnchor: 'none' }, // or the browser scrolls the list when rows take the place of blank space
  footer: { height: ROW_HEIGHT, justifyContent: 'center' },
});
