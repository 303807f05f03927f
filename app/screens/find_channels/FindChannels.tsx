/*
 * Puts a search field above one of two lists: quick options and recent channels while the term is
 * empty, and otherwise what matches it. `FilteredList` does the searching, and turns the field's
 * spinner on and off through `setLoading`. Enter doesn't open anything here; it sets `isEntered`,
 * which the list acts on when it has a first result and then clears through `onEnterDone`. All
 * ways out share `close`.
 */
import { useKeyChoice } from '@platform/react_native/use_key_choice';
import { useCallback, useRef, useState } from 'react';
import { Keyboard, StyleSheet, View, type ViewInstance } from 'react-native';
import { SearchBar } from '@/components/search/SearchBar';
import { columnMargin } from '@/constants/view';
import { useKeyboardOverlap } from '@/hooks/keyboard';
import { useModalClosing } from '@/hooks/use_modal_closing';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { dismissModal } from '@/navigation/navigation';
import { getKeyboardAppearanceFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';
import { Fading } from './Fading';
import { FilteredList } from './FilteredList';
import { QuickOptions } from './QuickOptions';
import { UnfilteredList } from './UnfilteredList';

interface Props {
  closeButtonId: string;
  componentId: string;
}

/** Finds channels, direct messages and people by a part of their name, and opens them. */
export function FindChannels({ closeButtonId, componentId }: Props) {
  const theme = useTheme();
  // Kept as typed, since the field shows it: were it trimmed, the space in "town square" would
  // vanish before the second word.
  const [text, setText] = useState('');
  // Text of spaces alone counts as empty. The two lists sit in `Fading` views with different keys,
  // so the first letter removes one and mounts the other, while further letters keep the same
  // view.
  const term = text.trim(); // phone keyboards add a space to a suggested word
  // An Enter that still waits for a result. It lasts until the list has handled it or the text
  // changes.
  const [isEntered, setEntered] = useState(false);
  const [isLoading, setLoading] = useState(false);
  const [listHeight, setListHeight] = useState(0);
  const listArea = useRef<ViewInstance>(null);
  const keyboardOverlap = useKeyboardOverlap(listArea, listHeight);

  // Returns the promise of the dismissal, so that whoever opens a channel can wait until the
  // screen is gone. It keeps its identity while `componentId` stays the same, as the hooks and
  // lists below receive it.
  const close = useCallback(() => {
    Keyboard.dismiss();
    return dismissModal({ componentId });
  }, [componentId]);
  useModalClosing({ componentId, closeButtonId }, close);
  useKeyChoice(listArea, { text, isShowing: true, onClose: close });
  // An Enter counts only for the text it was pressed on. After "yar", Enter and then "de", the
  // first match for "de" must not open by itself.
  const change = (next: string) => {
    setText(next);
    setEntered(false);
  };

  const quietColor = changeOpacity(theme.centerChannelColor, 0.72);
  return (
    <View nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)} style={styles.screen}>
      <SearchBar
        autoCapitalize="none"
        autoFocus
        containerStyle={styles.top}
        keyboardAppearance={getKeyboardAppearanceFromTheme(theme)}
        onCancel={close}
        onChangeText={change}
        onSubmitEditing={() => setEntered(true)}
        placeholderTextColor={quietColor}
        selectionColor={quietColor}
        showLoading={isLoading}
        testID="find_channels.search_bar"
        value={text}
      />
      {!term && (
        <Fading enterMs={200} style={styles.top}>
          <QuickOptions close={close} />
        </Fading>
      )}
      <View
        ref={listArea}
        onLayout={({ nativeEvent }) => setListHeight(nativeEvent.layout.height)}
        style={styles.listArea}
      >
        {term ? (
          <Fading key="found" enterMs={100} style={styles.list}>
            <FilteredList
              close={close}
              isEntered={isEntered}
              keyboardOverlap={keyboardOverlap}
              onEnterDone={() => setEntered(false)}
              onLoading={setLoading}
              term={term}
            />
          </Fading>
        ) : (
          <Fading key="recent" enterMs={200} style={styles.list}>
            <UnfilteredList close={close} keyboardOverlap={keyboardOverlap} />
          </Fading>
        )}
      </View>
    </View>
  );
}

/**
 * The list area takes the height left below the field and the quick options, so it grows when
 * those go; `onLayout` then passes the new height to the keyboard hook.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, marginTop: 20 },
  top: { marginHorizontal: columnMargin(20) },
  listArea: { flex: 1, marginTop: 8 },
  list: { flex: 1 },
});
