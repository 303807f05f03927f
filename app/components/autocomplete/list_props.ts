/** What the frame gives each of its lists. */
export interface ListProps {
  /** The whole text of the field. */
  value: string;
  cursorPosition: number;
  /** Gets the whole text with the suggestion that was picked, and the place behind the suggestion. */
  updateValue: (value: string, cursorPosition: number) => void;
  onShowingChange: (isShowing: boolean) => void;
}

export interface MentionListProps extends ListProps {
  /** What has been typed of the name, in lower case. */
  term: string;
  isSearch: boolean;
}

export interface CommandListProps extends ListProps {
  channelId: string;
  rootId?: string;
}

/** Changes the text before the caret, and leaves what follows it. */
export function changeHead({ value, cursorPosition, updateValue }: ListProps, change: (head: string) => string): void {
  const head = change(value.slice(0, cursorPosition));
  updateValue(head + value.slice(cursorPosition), head.length);
}

/** Replaces the whole text. */
export function writeCommand({ updateValue }: ListProps, command: string): void {
  const text = `/${command} `;
  updateValue(text, text.length);
}
