import { isRecent } from '@platform/device/clock';
import { addSplitViewListener } from '@platform/device/split_view';
import { navigationView } from '@platform/navigation/navigation';
import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { type RefObject, useEffect, useSyncExternalStore } from 'react';
import type { TextInputInstance } from 'react-native';
import type { DraftText } from '@/components/composer/draft_text';
import { isSamePlace } from '@/components/composer/open_text';
import { PLACE_KEPT_MS } from '@/components/post_list/use_kept_place';
import type { DraftPlace } from '@/types/draft';

/** Whose field had the focus when the window changed its form. */
let former: { place: DraftPlace; text: DraftText; value: string; field: HTMLTextAreaElement; at: number } | undefined;

/**
 * Lets somebody write on while the window becomes a tablet's or a phone's: a channel then goes to another screen, whose
 * field takes the focus, what was selected and what was typed meanwhile.
 */
export function useKeptFocus(place: DraftPlace, text: DraftText, field: RefObject<TextInputInstance | null>): void {
  const isInFront = useSyncExternalStore(navigationView.watch, useIsInFront());
  useEffect(() => {
    const element = field.current;
    if (!isInFront || !former || former.text === text || !(element instanceof HTMLTextAreaElement)) return;
    if (!isSamePlace(former.place, place) || !isRecent(former.at, PLACE_KEPT_MS)) return;
    const { value, cursorPosition } = former.text.state;
    const { selectionStart, selectionEnd } = former.field;
    const isNewer = value !== former.value || !former.text.isSaved;
    former = undefined;
    element.focus({ preventScroll: true });
    // Otherwise the draft is right: a command that has ended since has left it.
    if (isNewer && value !== text.state.value) return text.replace(value, cursorPosition);
    element.setSelectionRange(selectionStart, selectionEnd);
    text.updateCursorPosition(element.selectionEnd);
  }, [isInFront, place, text, field]);

  useEffect(() => {
    const subscription = addSplitViewListener(() => {
      const element = field.current;
      if (element instanceof HTMLTextAreaElement && element.isFocused()) {
        former = { place, text, value: text.state.value, field: element, at: Date.now() };
      }
    });
    return () => subscription.remove();
  }, [place, text, field]);
}
