import { Watchers } from '@platform/device/watchers';
import { withoutTowers } from '@platform/react_native/traps';
import { useSyncExternalStore } from 'react';

interface State {
  value: string;
  cursorPosition: number;
  isFocused: boolean;
  /**
   * Where code has put the caret. It is undefined once the user moves the caret, since the field would otherwise set it
   * again when its screen is uncovered.
   */
  caret?: { start: number; end: number };
}

/**
 * The text of a composer's field. It isn't a React state, so that a keystroke only renders the components that show the
 * text, and so that saving and sending always use the newest text.
 */
export class DraftText {
  #state: State;
  #changes = 0;
  #savedChanges = 0;
  readonly #watchers = new Watchers();

  constructor(stored: string) {
    this.#state = { ...placed(stored, stored.length), isFocused: false };
  }

  get state(): Readonly<State> {
    return this.#state;
  }

  get isSaved(): boolean {
    return this.#savedChanges === this.#changes;
  }

  readonly subscribe = this.#watchers.watch;

  /**
   * Takes what the user has typed. The field then has the focus, even if `setIsFocused(false)` was called when the soft
   * keyboard closed: the user types on a hardware keyboard.
   */
  type(value: string, cursorPosition: number): void {
    this.#changes++;
    this.#set({ value, cursorPosition, caret: undefined, isFocused: true });
  }

  /** Changes the text from code. The caret stays at the same distance from the end. */
  updateValue(change: (value: string) => string): void {
    const { value: before, cursorPosition } = this.#state;
    const value = change(before);
    this.replace(value, Math.max(0, cursorPosition + value.length - before.length));
  }

  /** Replaces the text from code, and moves the caret to `cursorPosition`. */
  readonly replace = (value: string, cursorPosition: number): void => {
    this.#changes++;
    this.#set(placed(value, cursorPosition));
  };

  /** Adds a word at the end, after a blank where another one ends: "Ask@ann" mentions nobody. */
  appendWord(word: string): void {
    const { value: before } = this.#state;
    const value = /[^\s\p{Ps}\p{Pi}]$/u.test(before) ? `${before} ${word}` : before + word;
    this.replace(value, value.length);
  }

  /** Takes where the user has moved the caret. */
  updateCursorPosition(cursorPosition: number): void {
    if (cursorPosition !== this.#state.cursorPosition) this.#set({ cursorPosition, caret: undefined });
  }

  setIsFocused(isFocused: boolean): void {
    this.#set({ isFocused });
  }

  /** Passes the text to `store` if it has changed since the last save. After an error it still counts as changed. */
  async save(store: (value: string) => Promise<{ error?: unknown }>): Promise<void> {
    if (this.isSaved) return;
    const changes = this.#changes;
    const { error } = await store(this.#state.value);
    if (!error) this.#savedChanges = Math.max(this.#savedChanges, changes);
  }

  #set(changed: Partial<State>) {
    this.#state = { ...this.#state, ...changed };
    this.#watchers.tell();
  }
}

function placed(text: string, cursorPosition: number) {
  const value = withoutTowers(text);
  const at = Math.min(cursorPosition, value.length);
  return { value, cursorPosition: at, caret: { start: at, end: at } };
}

/** Reads a value of the text's state, and renders only when it changes. */
export const useDraftText = <T>(text: DraftText, pick: (state: Readonly<State>) => T): T =>
  useSyncExternalStore(text.subscribe, () => pick(text.state));
