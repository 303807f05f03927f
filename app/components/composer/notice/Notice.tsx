/*
 * Chooses the notice that replaces the composer, and wraps it in a frame that can take the focus.
 * The frame's ref goes to `useFocusAfterEnter`, while the two notices only draw their content.
 */
import { useRef } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { partId } from '@/components/part_id';
import type { WritingAccess } from '@/database/queries/writing_access';
import { useFocusAfterEnter } from '@/hooks/use_focus_after_enter';
import { Archived } from './Archived';
import { ReadOnlyChannel } from './ReadOnlyChannel';

interface Props {
  /**
   * The caller must deal with 'open' first. Whatever isn't 'read only' gets the `Archived` notice,
   * so a new kind of access would end there too.
   */
  access: Exclude<WritingAccess, 'open'>;
  bottomInset: number;
  /** The `testID` of the composer that would be in this place. */
  testID?: string;
}

/** Says why nobody can write here. */
export function Notice({ access, bottomInset, testID }: Props) {
  const frame = useRef<ViewInstance>(null);
  useFocusAfterEnter(frame);
  return (
    <View ref={frame} style={styles.frame} tabIndex={-1}>
      {access === 'read only' ? (
        <ReadOnlyChannel bottomInset={bottomInset} testID={partId(testID, 'read_only')} />
      ) : (
        <Archived
          deactivated={access === 'deactivated'}
          bottomInset={bottomInset}
          testID={partId(testID, 'archived')}
        />
      )}
    </View>
  );
}

/**
 * The frame's `tabIndex` of -1 lets code focus it but keeps it out of the Tab order, so it needs
 * no outline.
 */
const styles = StyleSheet.create({ frame: { outlineStyle: 'none' } });
