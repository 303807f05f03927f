/** State that the list of emoji and the category bar share. In a sheet the bar is in the footer, outside the list. */
import { useSyncExternalStore } from 'react';
import { BehaviorSubject } from 'rxjs';
import type { Section } from './sections';

interface EmojiCategoryBarState {
  /** The sections to show; undefined while there is no list. */
  icons?: readonly Section[];
  /** The index of the section at the top of the list. */
  currentIndex: number;
  /** The index of the section that the user has selected, until the list has scrolled there. */
  selectedIndex?: number;
}

const INITIAL: EmojiCategoryBarState = { currentIndex: 0 };
const state = new BehaviorSubject(INITIAL);

/** Draws again when the field changes. Without one, gives the whole state and draws again with each change. */
export function useEmojiCategoryBar(): EmojiCategoryBarState;
export function useEmojiCategoryBar<Field extends keyof EmojiCategoryBarState>(
  field: Field,
): EmojiCategoryBarState[Field];
export function useEmojiCategoryBar(field?: keyof EmojiCategoryBarState) {
  return useSyncExternalStore(subscribe, () => (field ? state.value[field] : state.value));
}

export const setEmojiCategoryBarIcons = (icons: readonly Section[]) => change({ icons });
export const setEmojiCategoryBarSection = (currentIndex: number) => change({ currentIndex });
export const selectEmojiCategoryBarSection = (selectedIndex: number | undefined) => change({ selectedIndex });
export const resetEmojiCategoryBar = () => state.next(INITIAL);

const change = (fields: Partial<EmojiCategoryBarState>) => state.next({ ...state.value, ...fields });

function subscribe(redraw: () => void) {
  const subscription = state.subscribe(redraw);
  return () => subscription.unsubscribe();
}
