/*
 * Turns the text typed so far for one field into suggestion rows. The parse supplies the field and
 * the unfinished text, and the field's type decides whether the rows come from the form, from the
 * app or from the search for mentions. The Complete of a row covers just the value, and
 * suggestions.ts later puts the earlier part of the command before it. Values are therefore
 * enclosed here in such a way that the parser reads them back as one token.
 */
import type { IntlShape } from 'react-intl';
import { appErrorText, doAppLookup } from '@/actions/remote/apps';
import { AppFieldTypes } from '@/constants/apps';
import type { AppField, AppSelectOption } from '@/types/app';
import { filterEmptyOptions } from '@/utils/integration/apps';
import { searchForm } from '@/utils/text/latinise';
import { BOOLEANS } from './arguments';
import type { CommandPlace } from './command_place';
import { getChannelFieldSuggestions, getUserFieldSuggestions, inTextMentionSuggestions } from './mention_suggestions';
import { RowTexts } from './messages';
import type { Parse } from './parse';
import { QUOTE, TICK } from './parse_state';
import { type CommandSuggestion, errorRow, row, wordRow } from './suggestion_rows';
import { composeCallRequest } from './values';

/**
 * What the functions for the single types share. The field is taken out of the parse so that they
 * needn't check again whether it is set.
 */
interface Typing {
  place: CommandPlace;
  parsed: Parse;
  field: AppField;
  /** The quote or backtick that the value was opened with, if any. */
  delimiter: string;
}

/** Suggests values for the field. */
export async function getValueSuggestions(
  place: CommandPlace,
  parsed: Parse,
  delimiter = '',
): Promise<CommandSuggestion[]> {
  const { field, incomplete } = parsed;
  if (!field) return [];
  const typing = { place, parsed, field, delimiter };
  switch (field.type) {
    case AppFieldTypes.USER:
      return getUserFieldSuggestions(place, incomplete);
    case AppFieldTypes.CHANNEL:
      return getChannelFieldSuggestions(place, incomplete);
    case AppFieldTypes.BOOL:
      return getBooleanSuggestions(typing);
    case AppFieldTypes.STATIC_SELECT:
      return getStaticSelectSuggestions(typing);
    case AppFieldTypes.DYNAMIC_SELECT:
      return getDynamicSelectSuggestions(typing);
    default:
      // The echo stands in when there is no mention search at all. An empty list from that search
      // is kept as it is.
      return (await inTextMentionSuggestions(place, incomplete, delimiter)) ?? [echo(typing)];
  }
}

/**
 * Case matters here, and an empty text matches each word.
 */
export const getBooleanSuggestions = ({ parsed, field }: Typing) =>
  BOOLEANS.filter((word) => word.startsWith(parsed.incomplete)).map((word) =>
    wordRow(word, field, parsed.binding?.icon),
  );

/** Matches the typed text with the options' labels. A pick inserts the option's value. */
export function getStaticSelectSuggestions(typing: Typing) {
  const { place, parsed, field } = typing;
  // The filter works on the text that is shown. With the label "New York" and the value "ny area",
  // typing "new" finds the option, and picking it inserts the value in backticks.
  const rows = (field.options ?? [])
    .map((option) => ({ ...optionRow(typing, option), Suggestion: option.label || option.value }))
    .filter(({ Suggestion = '' }) => searchForm(Suggestion).startsWith(searchForm(parsed.incomplete)))
    .map((option) => row({ ...option, Hint: field.hint, Description: field.description }));
  // An error row instead of an empty list keeps suggest from showing its general row for no
  // matches.
  return rows.length ? rows : [errorRow(place.intl.formatMessage(RowTexts.NO_STATIC))];
}

/** Asks the app for options that match the typed text. */
export async function getDynamicSelectSuggestions(typing: Typing) {
  const { place, parsed, field } = typing;
  const { serverUrl, intl } = place;
  const failed = (error: string) => makeDynamicSelectSuggestionError(intl, error);
  // The request carries the other values read so far, so an invalid choice in another field also
  // ends the lookup here.
  const { creq, errorMessage } = await composeCallRequest(place, parsed, field.lookup);
  if (!creq) return failed(intl.formatMessage(RowTexts.PREPARING_LOOKUP, { errorMessage }));
  const lookup = { ...creq, query: parsed.incomplete, selected_field: field.name };
  const { data: answer, error } = await doAppLookup(serverUrl, lookup, intl);
  if (error) return failed(appErrorText(intl, error));

  const items = answer.data?.items?.filter(filterEmptyOptions) ?? [];
  if (!items.length) {
    // An empty answer isn't a failure, so this row has no error icon.
    return [
      row({ Hint: intl.formatMessage(RowTexts.NO_STATIC), Description: intl.formatMessage(RowTexts.NO_DYNAMIC) }),
    ];
  }
  // The value is the main text here and the label the description, whereas static options show
  // their label first.
  return items.map((item) =>
    row({ ...optionRow(typing, item), Suggestion: item.value, Description: item.label || item.value }),
  );
}

export const makeDynamicSelectSuggestionError = (intl: IntlShape, error: string): CommandSuggestion[] => [
  errorRow(intl.formatMessage(RowTexts.DYNAMIC_ERROR), intl.formatMessage(RowTexts.ERROR, { error })),
];

/**
 * A delimiter that the user has typed wins. Without one, "new york" gets backticks, since a blank
 * would end the bare word, and "paris" stays bare.
 */
function optionRow({ parsed, delimiter }: Typing, { value = '', icon_data }: AppSelectOption) {
  const around = delimiter || (isMultiword(value) ? TICK : '');
  return { Complete: enclose(value, around), IconData: icon_data || parsed.binding?.icon };
}

/** Puts a value between delimiters in such a way that it is read as it is. */
const enclose = (value: string, delimiter: string) =>
  delimiter + (delimiter === QUOTE ? value.replace(/["\\]/g, '\\$&') : value) + delimiter;

/**
 * These are the same two characters that isBlank accepts in the parser.
 */
export const isMultiword = (text: string) => /[ \t]/.test(text);

/** A suggestion that repeats the typed text, to show which field it goes to. */
function echo({ parsed: { incomplete, binding }, field, delimiter }: Typing) {
  const shownAround = delimiter || QUOTE;
  // With nothing typed, Complete stays empty instead of becoming a pair of quotes, which the
  // parser refuses as an empty value. For the label city and the text par, the row shows city:
  // "par" and inserts par.
  return row({
    Complete: incomplete && enclose(incomplete, delimiter),
    Suggestion: `${field.modal_label || field.label || field.name}: ${shownAround}${incomplete}${shownAround}`,
    Description: field.description,
    IconData: binding?.icon,
  });
}
