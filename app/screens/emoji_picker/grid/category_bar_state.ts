/** What the list of emoji and the bar of categories tell each other: in a sheet the bar stands apart, in the footer. */
import { useSyncExternalStore } from 'react';
import { BehaviorSubject } from 'rxjs';
import type { Section } from './sections';

interface EmojiCategoryBarState {
  /** None while no list is shown. */
  icons?: readonly Section[];
  /** Of the section at the top of the list. */
  currentIndex: number;
  /** Of the section that the user asks for, until the list is there. */
  selectedIndex?: number;
}

const INITIAL: EmojiCategoryBarState = { currentIndex: 0 };
const state = new BehaviorSubject(INITIAL);

export const useEmojiCategoryBar = <Field extends keyof EmojiCategoryBarState>(field: Field) =>
  useSyncExternalStore(subscribe, () => state.value[field]);

export const setEmojiCategoryBarIcons = (icons: readonly Section[]) => change({ icons });
export const setEmojiCategoryBarSection = (currentIndex: number) => change({ currentIndex });
export const selectEmojiCategoryBarSection = (selectedIndex: number | undefined) => change({ selectedIndex });
export const resetEmojiCategoryBar = () => state.next(INITIAL);

const change = (fields: Partial<EmojiCategoryBarState>) => state.next({ ...state.value, ...fields });

function subscribe(redraw: () => void) {
  const subscription = state.subscribe(redraw);
  return () => subscription.unsubscribe();
}
