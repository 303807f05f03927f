/*
 * Lets one pick the people to invite: the team's bar and the search field on top, then the chips
 * of those already chosen, then the results while there is a term. The parent owns both the term
 * and the chosen people, and this component only asks for changes through `onTermChange` and
 * `onChange`. A picked result is added to the chosen and empties the term, which removes the
 * results again. Chips give way to the results when the window is too low for both.
 */
import {
  KeyboardAwareScrollView,
  type KeyboardAwareScrollViewHandle,
} from '@platform/react_native/KeyboardAwareScrollView';
import { useRef, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { SelectedChip } from '@/components/user_list/SelectedChip';
import { SelectedUser } from '@/components/user_list/SelectedUser';
import { columnMargin } from '@/constants/view';
import { useTextScale, useWindowDimensions } from '@/hooks/device';
import { useKeyboardHeight } from '@/hooks/keyboard';
import { type Invitee, type Invitees, keyOf, readAddresses } from '@/screens/invite/send_invites';
import { SearchResults } from './SearchResults';
import { FIELD_HEIGHT, SelectionSearchBar } from './SelectionSearchBar';
import { type InvitingTeam, SelectionTeamBar } from './SelectionTeamBar';

interface Props extends InvitingTeam {
  teammateNameDisplay: string;
  selectedIds: Invitees;
  /** The text in the search field. */
  term: string;
  /**
   * Also called with an empty text after a pick, so the parent must accept changes that nobody
   * typed.
   */
  onTermChange: (term: string) => void;
  /**
   * Takes a function rather than a new map, so that each change can start from the latest
   * selection and not from the one last rendered.
   */
  onChange: (change: (before: Invitees) => Invitees) => void;
  onClose: () => Promise<void>;
}

/** The distance between the search field and its results. */
const GAP = 5;

/** With less between the window's upper edge and the keyboard, whom one has chosen would hide whom one searches. */
const LEAST_ROOM_FOR_CHIPS = 200;

export function Selection({ selectedIds, teammateNameDisplay, term, onTermChange, onChange, ...team }: Props) {
  const form = useRef<KeyboardAwareScrollViewHandle>(null);
  // The height of the top block is also its lower edge, as it comes first in the scrolled content.
  // It is 0 until the first layout.
  const [searchBottom, setSearchBottom] = useState(0);
  const isSearching = term !== '';
  // Larger text needs more room, so the free height is divided by the text scale. A window of 700
  // with a keyboard of 300 leaves 400, which at scale 2 counts as 200 and is just enough for the
  // chips.
  const room = (useWindowDimensions().height - useKeyboardHeight()) / useTextScale();
  const areChipsShown = selectedIds.size > 0 && (!isSearching || room >= LEAST_ROOM_FOR_CHIPS);

  function onSelectItem(invitee: Invitee) {
    const picked = typeof invitee === 'string' ? readAddresses(invitee) : [invitee];
    onChange((before) => new Map([...before, ...picked.map((one) => [keyOf(one), one] as const)]));
    onTermChange('');
  }

  // Builds a new map, as `Invitees` is read-only. The order of the others stays.
  const onRemove = (key: string) => onChange((before) => new Map([...before].filter(([other]) => other !== key)));

  // The scroll target is the upper edge of the search field. If the top block is 181 high,
  // including the gap below the field, that is 181 - 48 - 5 = 128.
  return (
    <KeyboardAwareScrollView
      ref={form}
      keyboardShouldPersistTaps="handled"
      // Where there is too little room for all, the results matter more than what stands above the field.
      onContentSizeChange={() => isSearching && form.current?.scrollToPosition(0, searchBottom - FIELD_HEIGHT - GAP)}
      style={styles.fill}
      testID="invite.selection"
    >
      <View onLayout={({ nativeEvent }) => setSearchBottom(nativeEvent.layout.height)} style={{ paddingBottom: GAP }}>
        <SelectionTeamBar {...team} />
        <SelectionSearchBar term={term} onSearchChange={onTermChange} />
      </View>
      {areChipsShown && (
        <ScrollView
          contentContainerStyle={styles.chips}
          keyboardShouldPersistTaps="handled"
          style={isSearching && styles.fewChips}
        >
          {Array.from(selectedIds, ([key, invitee]) =>
            typeof invitee === 'string' ? (
              <SelectedChip key={key} id={key} text={invitee} onRemove={onRemove} testID="invite.selected_item" />
            ) : (
              <SelectedUser
                key={key}
                {...{ teammateNameDisplay, onRemove }}
                user={invitee}
                testID="invite.selected_item"
              />
            ),
          )}
        </ScrollView>
      )}
      {isSearching && <SearchResults term={term} onSelectItem={onSelectItem} />}
    </KeyboardAwareScrollView>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  chips: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    paddingHorizontal: columnMargin(20),
    paddingTop: 'min(11px, 1.7vh)',
  },
  // One row, or two and a half in a window that isn't low: the rest can be scrolled to.
  fewChips: { maxHeight: 'max(2.9rem, 13vh)' },
});
