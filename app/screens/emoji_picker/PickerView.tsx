/*
 * Holds the search text and shows one of two lists below the header: the sections while there is
 * no term, otherwise the matches. The field shows typed text at once, while the lists and the
 * server search work with a term derived from it. A switch to the matches unmounts the section
 * list, which also empties the category bar.
 */
import { useDeferredValue, useMemo, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { searchCustomEmojis } from '@/actions/remote/emoji';
import { useServerUrl } from '@/hooks/server_context';
import { useDelayedSearch } from '@/hooks/use_delayed_search';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { EmojiSectionList, type SectionListProps } from './grid/EmojiSectionList';
import { PickerEmojiProvider } from './PickerEmoji';
import { PickerHeader } from './PickerHeader';
import { EmojiFiltered } from './search/EmojiFiltered';

/** Shows all emoji by category, or those that match the search field. */
export function PickerView({ tutorialWatched, ...props }: SectionListProps & { tutorialWatched: boolean }) {
  const { customEmojis, customEmojisEnabled, isTablet, skinTone, onEmojiPress } = props;
  const [text, setText] = useState('');
  // One colon at each end is dropped, so ":smile:" searches for "smile", and ":" alone leaves the
  // sections in place. Deferring keeps typing smooth while the matches are drawn.
  const term = useDeferredValue(text.replace(/^:|:$/g, '').trim());
  // A single character is only matched against the emoji at hand, without a request.
  const search = useServerSearch(customEmojisEnabled && term.length > 1 ? term : undefined);

  return (
    <View nativeID={SecurityManagerSingleton.getShieldScreenId('emoji_picker')} style={styles.picker}>
      <PickerEmojiProvider customEmojis={customEmojis} isEnabled={customEmojisEnabled}>
        <PickerHeader
          isTablet={isTablet}
          onChangeText={setText}
          skinTone={skinTone}
          tutorialWatched={tutorialWatched}
          value={text}
        />
        {term ? (
          <EmojiFiltered
            {...search}
            customEmojis={customEmojis}
            onEmojiPress={onEmojiPress}
            searchTerm={term}
            skinTone={skinTone}
          />
        ) : (
          <EmojiSectionList {...props} />
        )}
      </PickerEmojiProvider>
    </View>
  );
}

/** The emoji that the server finds are stored, and so become part of `customEmojis`. */
function useServerSearch(term: string | undefined) {
  const serverUrl = useServerUrl();
  const [tries, setTries] = useState(0);
  // A retry changes `tries`, which gives a new query object for the same term.
  const query = useMemo(() => (term === undefined ? undefined : { wanted: term, tries }), [term, tries]);
  const { result, isSearching } = useDelayedSearch(query, ({ wanted }) => searchCustomEmojis(serverUrl, wanted));
  // An earlier error is held back while a search runs or when there is no query.
  const error = query && !isSearching ? result?.error : undefined;
  return { isSearching, error, retry: () => setTries(tries + 1) };
}

const styles = StyleSheet.create({ picker: { flex: 1, gap: 5 } });
