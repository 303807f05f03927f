import { Autocomplete, type AutocompleteProps } from '@/components/autocomplete/Autocomplete';
import { type DraftText, useDraftText } from './draft_text';

interface Props extends Omit<AutocompleteProps, 'value' | 'cursorPosition' | 'updateValue' | 'inPost'> {
  text: DraftText;
}

/** What a mention, a channel, an emoji or a command begins with. */
const BEGINNING = /^\/|[@＠~:]/;

/**
 * Suggests completions for the word that is being typed, while the field has the focus. Ordinary typing renders nothing.
 */
export function Suggestions({ text, ...props }: Props) {
  const typed = useDraftText(text, (state) => (state.isFocused && BEGINNING.test(state.value) ? state : undefined));
  if (!typed) return null;
  const { value, cursorPosition } = typed;
  return <Autocomplete {...props} {...{ value, cursorPosition }} updateValue={text.replace} inPost />;
}
