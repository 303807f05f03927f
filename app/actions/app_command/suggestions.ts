/** Suggests what may come next in a command, depending on the state in which its parser stopped. */
import type { IntlShape } from 'react-intl';
import { AppFieldTypes } from '@/constants/apps';
import type { CatalogueText } from '@/utils/server/client_error';
import { isUsable } from './arguments';
import type { CommandPlace } from './command_place';
import { RowTexts } from './messages';
import type { Parse } from './parse';
import { EM_DASH, type ParseState, QUOTE, TICK } from './parse_state';
import { beginsLike, type CommandSuggestion, errorRow, wordRow } from './suggestion_rows';
import { getValueSuggestions } from './value_suggestions';
import { getMissingFields } from './values';

/**
 * `parsed` must have been parsed in autocomplete mode. The `Complete` of each suggestion is the whole command without
 * its slash.
 */
export async function suggest(place: CommandPlace, parsed: Parse): Promise<CommandSuggestion[]> {
  const rows = await getRowsOfState(place, parsed);
  const { type } = parsed.field ?? {};
  const isDeadEnd = !rows.length && !isReady(parsed) && type !== AppFieldTypes.USER && type !== AppFieldTypes.CHANNEL;
  const shown = isDeadEnd ? getNoMatchingSuggestion(place.intl) : rows;
  return shown.map((suggestion) => decorateSuggestionComplete(parsed, suggestion));
}

async function getRowsOfState(place: CommandPlace, parsed: Parse): Promise<CommandSuggestion[]> {
  const { intl } = place;
  switch (parsed.state) {
    case 'Error':
      return getErrorSuggestion(intl, parsed);
    case 'Command':
      return getCommandSuggestions(parsed);
    case 'StartParameter':
      return getParameterSuggestions(place, parsed);
    case 'Flag':
      return getFlagNameSuggestions(parsed);
    case 'FlagValueSeparator': {
      const list = parsed.field?.multiselect ? [punctuation(intl, '[', RowTexts.LIST_START)] : [];
      return [...list, ...(await getValueSuggestions(place, parsed))];
    }
    case 'MultiselectValueSeparator':
      return getMultiselectValueSeparatorSuggestion(intl);
    default: {
      const delimiter = DELIMITERS[parsed.state];
      return delimiter === undefined ? [] : getValueSuggestions(place, parsed, delimiter);
    }
  }
}

export const getNoMatchingSuggestion = (intl: IntlShape): CommandSuggestion[] => [
  errorRow(intl.formatMessage(RowTexts.NO_SUGGESTION)),
];

export const getErrorSuggestion = (intl: IntlShape, { error }: Pick<Parse, 'error'>): CommandSuggestion[] => [
  errorRow(intl.formatMessage(RowTexts.PARSER_ERROR), error),
];

/** What may follow an element of a list. */
export const getMultiselectValueSeparatorSuggestion = (intl: IntlShape): CommandSuggestion[] => [
  punctuation(intl, ',', RowTexts.LIST_NEXT),
  punctuation(intl, ']', RowTexts.LIST_END),
];

const punctuation = (intl: IntlShape, mark: string, text: CatalogueText) =>
  wordRow(mark, { description: intl.formatMessage(text) });

/** The states in which the parser stops within a value, with the delimiter that the value began with. */
const DELIMITERS: Partial<Record<ParseState, string>> = {
  EndValue: '',
  Rest: '',
  MultiselectStartValue: '',
  MultiselectEndValue: '',
  QuotedValue: QUOTE,
  EndQuotedValue: QUOTE,
  MultiselectQuotedValue: QUOTE,
  TickValue: TICK,
  EndTickedValue: TICK,
  MultiselectTickValue: TICK,
};

export const getCommandSuggestions = ({ binding, incomplete }: Parse) =>
  (binding?.bindings ?? [])
    .filter(({ label }) => label && beginsLike(label, incomplete))
    .map((sub) => wordRow(sub.label ?? '', sub, sub.icon));

/** Suggests values for the next argument without a flag or, if there is none, the flags. */
export function getParameterSuggestions(place: CommandPlace, parsed: Parse) {
  const due = parsed.resolvedForm?.fields?.find((field) => isUsable(field) && field.position === parsed.position + 1);
  if (!due) return getFlagNameSuggestions(parsed);
  parsed.field = due;
  return getValueSuggestions(place, parsed);
}

export function getFlagNameSuggestions(parsed: Parse) {
  const { resolvedForm, values, incomplete, binding } = parsed;
  return (resolvedForm?.fields ?? []).filter(isUsable).flatMap(({ name, label, ...about }) => {
    if (!name || !label || values.get(name) || !beginsLike(label, incomplete)) return [];
    return { ...wordRow(`--${label}`, about, binding?.icon), Complete: missingHyphens(parsed) + label };
  });
}

function missingHyphens({ command, incompleteStart }: Parse) {
  const before = command.slice(0, incompleteStart);
  if (before.endsWith('--') || before.endsWith(EM_DASH)) return '';
  return before.endsWith('-') ? '-' : '--';
}

/** Whether the command is complete and could be sent now. */
function isReady(parsed: Parse) {
  const { state, resolvedForm, field, values } = parsed;
  const isAtRest =
    state === 'StartParameter' || state === 'Rest' || (state === 'EndValue' && values.has(field?.name ?? ''));
  return isAtRest && Boolean(resolvedForm?.submit) && !getMissingFields(parsed).length;
}

export const EXECUTE_CURRENT_COMMAND_ITEM_ID = '_execute_current_command';
export const OPEN_COMMAND_IN_MODAL_ITEM_ID = '_open_command_in_modal';

/**
 * Puts the completion in place of the unfinished token. An empty completion also removes the blank before it, since
 * picking a suggestion adds one. Completions that end in one of the ids above stay as they are.
 */
export function decorateSuggestionComplete({ command, incompleteStart }: Parse, suggestion: CommandSuggestion) {
  const isKept = (id: string) => suggestion.Complete?.endsWith(id);
  if ([EXECUTE_CURRENT_COMMAND_ITEM_ID, OPEN_COMMAND_IN_MODAL_ITEM_ID].some(isKept)) return suggestion;
  const end = suggestion.Complete ? incompleteStart : Math.max(0, incompleteStart - 1);
  return { ...suggestion, Complete: command.slice(1, end) + suggestion.Complete };
}
