import { useTopBarHeight } from '@platform/navigation/TopBar';
import { Autocomplete, type AutocompleteProps } from '@/components/autocomplete/Autocomplete';
import { useIsCramped } from '@/hooks/keyboard';
import { type DraftText, useDraftText } from './draft_text';

interface ListProps extends Omit<AutocompleteProps, 'inPost'> {
  /** The height of the header that the screen draws itself. */
  headerHeight: number;
}

interface Props extends Omit<ListProps, 'value' | 'cursorPosition' | 'updateValue'> {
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
  return <SuggestionList {...props} {...{ value, cursorPosition }} updateValue={text.replace} />;
}

/** Covers the bar at the top of the screen if there is little room otherwise. */
function SuggestionList({ availableSpace, headerHeight, ...props }: ListProps) {
  const hidden = useTopBarHeight() + headerHeight;
  return <Autocomplete {...props} availableSpace={availableSpace + (useIsCramped() ? hidden : 0)} inPost />;
}
