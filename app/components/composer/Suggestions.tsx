import { Autocomplete, type AutocompleteProps } from '@/components/autocomplete/Autocomplete';
import { identity } from '@/utils/general';
import { type DraftText, useDraftText } from './draft_text';

interface Props extends Omit<AutocompleteProps, 'value' | 'cursorPosition' | 'updateValue' | 'inPost'> {
  text: DraftText;
}

/** Suggests completions for the word that is being typed, while the field has the focus. */
export function Suggestions({ text, ...props }: Props) {
  const { value, cursorPosition, isFocused } = useDraftText(text, identity);
  if (!isFocused) return null;
  return <Autocomplete {...props} {...{ value, cursorPosition }} updateValue={text.replace} inPost />;
}
