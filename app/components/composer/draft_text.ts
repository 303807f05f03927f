import { useSyncExternalStore } from 'react';

interface State {
  value: string;
  cursorPosition: number;
  isFocused: boolean;
  /** Where code has put the caret, until the person moves it: a screen that is uncovered would put it back there. */
  caret?: { start: number; end: number };
}

/**
 * What a composer's field holds. It stands outside React, so that a keystroke redraws only who shows the text, and so
 * that a save or a send gets the text of that very moment.
 */
export class DraftText {
  #state: State;
  #changes = 0;
  #savedChanges = 0;
  readonly #listeners = new Set<() => void>();

  constructor(stored: string) {
    this.#state = { ...placed(stored, stored.length), isFocused: false };
  }

  get state(): Readonly<State> {
    return this.#state;
  }

  get isSaved(): boolean {
    return this.#savedChanges === this.#changes;
  }

  readonly subscribe = (listener: () => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  /**
   * The person has changed the text, and the field's caret is where it belongs. The field has the focus then, also where
   * the soft keyboard has made way for a real one, which counted as leaving.
   */
  type(value: string, cursorPosition: number): void {
    this.#changes++;
    this.#set({ value, cursorPosition, caret: undefined, isFocused: true });
  }

  /** Code changes the text. The caret keeps its distance from the end. */
  updateValue(change: (value: string) => string): void {
    const { value: before, cursorPosition } = this.#state;
    const value = change(before);
    this.replace(value, Math.max(0, cursorPosition + value.length - before.length));
  }

  /** Code changes the text, and knows where the caret belongs. */
  readonly replace = (value: string, cursorPosition: number): void => {
    this.#changes++;
    this.#set(placed(value, cursorPosition));
  };

  /** Adds to the end, and puts the caret behind it. */
  append(ending: string): void {
    const value = this.#state.value + ending;
    this.replace(value, value.length);
  }

  /** The field's caret has moved. */
  updateCursorPosition(cursorPosition: number): void {
    if (cursorPosition !== this.#state.cursorPosition) this.#set({ cursorPosition, caret: undefined });
  }

  setIsFocused(isFocused: boolean): void {
    this.#set({ isFocused });
  }

  /** Hands a changed text to `store`. It counts as saved when that has ended well and nothing has changed since. */
  async save(store: (value: string) => Promise<{ error?: unknown }>): Promise<void> {
    if (this.isSaved) return;
    const changes = this.#changes;
    const { error } = await store(this.#state.value);
    if (!error) this.#savedChanges = Math.max(this.#savedChanges, changes);
  }

  #set(changed: Partial<State>) {
    this.#state = { ...this.#state, ...changed };
    for (const listener of this.#listeners) listener();
  }
}

const placed = (value: string, at: number) => ({ value, cursorPosition: at, caret: { start: at, end: at } });

/** Redraws only when what `pick` gives is another. */
export const useDraftText = <T>(text: DraftText, pick: (state: Readonly<State>) => T): T =>
  useSyncExternalStore(text.subscribe, () => pick(text.state));
