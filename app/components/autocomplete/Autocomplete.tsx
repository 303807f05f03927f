export interface AutocompleteProps {
  /** The whole text of the field. */
  value: string;
  cursorPosition: number;
  /** Gets the whole text with the suggestion that was picked. */
  updateValue: (value: string) => void;
  /** Of the list's lower edge, from that of the view in which it stands. */
  position: number;
  /** The list's greatest height. */
  availableSpace: number;
  channelId?: string;
  rootId?: string;
  hasFilesAttached?: boolean;
  inPost?: boolean;
}

/** The place of the suggestions for the word that is being typed. It has none to make yet. */
export function Autocomplete(_props: AutocompleteProps) {
  return null;
}
