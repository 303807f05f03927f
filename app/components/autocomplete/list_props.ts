/** The props that `Autocomplete` gives each of its lists. */
export interface ListProps {
  /** The whole text of the field. */
  value: string;
  cursorPosition: number;
  /** Receives the whole text with the chosen suggestion in it, and the place after the suggestion. */
  updateValue: (value: string, cursorPosition: number) => void;
  /** Receives the number of suggestions that the list shows. */
  onCountChange: (count: number) => void;
}

export interface MentionListProps extends ListProps {
  /** The part of the name that was typed so far, in lower case. */
  term: string;
  isSearch: boolean;
  /** Whether there is hardly more room than for one suggestion. */
  isLow: boolean;
}

export interface CommandListProps extends ListProps {
  channelId: string;
  rootId?: string;
}

/** Changes the text before the caret and keeps the text after it. */
export function changeHead({ value, cursorPosition, updateValue }: ListProps, change: (head: string) => string): void {
  const head = change(value.slice(0, cursorPosition));
  updateValue(head + value.slice(cursorPosition), head.length);
}

/** Replaces the whole text by a command. */
export function writeCommand({ updateValue }: ListProps, command: string): void {
  const text = `/${command} `;
  updateValue(text, text.length);
}
