import { useRef, useState } from 'react';
import { ScrollView, StyleSheet, View, type ViewInstance, type ViewStyle } from 'react-native';
import { useMaxListHeight } from '@/components/autocomplete/use_max_list_height';
import { SelectedChip } from '@/components/user_list/SelectedChip';
import { SelectedUser } from '@/components/user_list/SelectedUser';
import { columnMargin } from '@/constants/view';
import { useKeyboardOverlap } from '@/hooks/keyboard';
import { type Invitee, type Invitees, keyOf, readAddresses } from '@/screens/invite/send_invites';
import { SearchResults } from './SearchResults';
import { FIELD_HEIGHT, SelectionSearchBar } from './SelectionSearchBar';
import { type InvitingTeam, SelectionTeamBar } from './SelectionTeamBar';

interface Props extends InvitingTeam {
  teammateNameDisplay: string;
  selectedIds: Invitees;
  /** The text in the search field. */
  term: string;
  onTermChange: (term: string) => void;
  onChange: (change: (before: Invitees) => Invitees) => void;
  onClose: () => Promise<void>;
}

/** The distance between the search field and its results. */
const GAP = 5;

export function Selection({ selectedIds, teammateNameDisplay, term, onTermChange, onChange, ...team }: Props) {
  const wrapper = useRef<ViewInstance>(null);
  const [wrapperHeight, setWrapperHeight] = useState(0);
  const [searchBottom, setSearchBottom] = useState(0);
  const place = useListPlace(wrapperHeight, searchBottom, useKeyboardOverlap(wrapper, wrapperHeight));

  function onSelectItem(invitee: Invitee) {
    const picked = typeof invitee === 'string' ? readAddresses(invitee) : [invitee];
    onChange((before) => new Map([...before, ...picked.map((one) => [keyOf(one), one] as const)]));
    onTermChange('');
  }

  const onRemove = (key: string) => onChange((before) => new Map([...before].filter(([other]) => other !== key)));

  return (
    <View ref={wrapper} onLayout={({ nativeEvent }) => setWrapperHeight(nativeEvent.layout.height)} style={styles.fill}>
      <View onLayout={({ nativeEvent }) => setSearchBottom(nativeEvent.layout.height)}>
        <SelectionTeamBar {...team} />
        <SelectionSearchBar term={term} onSearchChange={onTermChange} />
      </View>
      {term !== '' && <SearchResults term={term} onSelectItem={onSelectItem} place={place} />}
      <ScrollView contentContainerStyle={styles.chips} keyboardShouldPersistTaps="handled">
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
    </View>
  );
}

/** Places the results below the search field, or above it if the keyboard leaves more room there. */
function useListPlace(wrapperHeight: number, searchBottom: number, keyboardOverlap: number): ViewStyle {
  const limit = useMaxListHeight();
  const above = searchBottom - FIELD_HEIGHT - GAP;
  const below = wrapperHeight - keyboardOverlap - searchBottom - GAP;
  return below > above
    ? { maxHeight: Math.min(below, limit), top: searchBottom + GAP }
    : { maxHeight: Math.min(above, limit), bottom: wrapperHeight - above };
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  chips: { flexDirection: 'row', flexWrap: 'wrap', paddingHorizontal: columnMargin(20), paddingVertical: 16 },
});
