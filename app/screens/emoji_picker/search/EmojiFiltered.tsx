/*
 * Turns a search term into a list of matching emoji, where a press on a row hands its name to
 * `onEmojiPress`. The names come from an index built from the skin tone and the custom emoji, and
 * are matched here on the device. The server's search runs outside this component: `isSearching`,
 * `error` and `retry` only decide what stands in for missing rows or below the rows found.
 */
import { useMemo } from 'react';
import { useIntl } from 'react-intl';
import { FlatList, StyleSheet } from 'react-native';
import { Loading } from '@/components/Loading';
import { ServerLoadError } from '@/components/ServerLoadError';
import { FoundCount } from '@/components/search/FoundCount';
import { NoResultsWithTerm } from '@/components/search/NoResultsWithTerm';
import type { SkinCode } from '@/constants/emoji';
import { useTextScale } from '@/hooks/device';
import type { CustomEmojis } from '@/screens/emoji_picker/PickerEmoji';
import { getEmojiIndex, searchEmojis } from '@/utils/emoji/search';
import { EmojiTouchable, RESULT_HEIGHT } from './EmojiTouchable';

interface Props {
  customEmojis: CustomEmojis;
  skinTone: SkinCode;
  searchTerm: string;
  onEmojiPress: (name: string) => void;
  /** Whether the server is being asked for more custom emoji. */
  isSearching: boolean;
  /** Why the server's custom emoji may be missing here. */
  error?: Error;
  retry: () => void;
}

/** The emoji whose names match the term, the best first. */
export function EmojiFiltered({ customEmojis, skinTone, searchTerm, onEmojiPress, ...search }: Props) {
  const { locale } = useIntl();
  // `getItemLayout` places rows without measuring them, so this has to agree with the scaled
  // height in the row style of `EmojiTouchable`. At a text scale of 1.5 a row is 60 high, and row
  // 10 starts at 600.
  const rowHeight = RESULT_HEIGHT * useTextScale();
  // Kept apart from the matching below, so that typing searches the same index again instead of
  // building a new one for each letter.
  const index = useMemo(() => getEmojiIndex(skinTone, customEmojis), [skinTone, customEmojis]);
  const names = useMemo(() => searchEmojis(index, searchTerm, locale), [index, searchTerm, locale]);
  // Used only when no name matches and there is no error. While the server is still being asked, a
  // spinner avoids saying too early that nothing was found; after an error, the footer's message
  // stands alone.
  const none = search.isSearching ? (
    <Loading size="large" containerStyle={styles.loading} />
  ) : (
    <NoResultsWithTerm term={searchTerm} />
  );
  return (
    <>
      <FoundCount count={names.length} />
      <FlatList
        key={searchTerm} // Scrolls to the top when the term changes.
        contentContainerStyle={styles.content}
        data={names}
        getItemLayout={(_, row) => ({ index: row, length: rowHeight, offset: row * rowHeight })}
        initialNumToRender={16}
        keyboardDismissMode="interactive"
        keyboardShouldPersistTaps="always"
        keyExtractor={(name) => name}
        ListEmptyComponent={search.error ? undefined : none}
        ListFooterComponent={
          search.error && <ServerLoadError isOnCenterBg error={search.error} onRetry={search.retry} />
        }
        renderItem={({ item }) => <EmojiTouchable name={item} onEmojiPress={onEmojiPress} />}
        windowSize={5}
      />
    </>
  );
}

const styles = StyleSheet.create({ content: { flexGrow: 1 }, loading: { flex: 1, justifyContent: 'center' } });
