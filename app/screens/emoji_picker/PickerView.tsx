import { useDeferredValue, useState } from 'react';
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
  const serverUrl = useServerUrl();
  const [text, setText] = useState('');
  const term = useDeferredValue(text.replace(/^:|:$/g, '').trim());
  // The emoji that the server finds are stored, and so become part of `customEmojis`.
  useDelayedSearch(term.length > 1 ? term : undefined, (wanted) => searchCustomEmojis(serverUrl, wanted));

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

const styles = StyleSheet.create({ picker: { flex: 1, gap: 5 } });
