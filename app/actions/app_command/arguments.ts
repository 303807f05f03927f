/** The state machine that reads a command's arguments: flags, bare arguments, lists and the rest of the line. */

import { AppFieldTypes } from '@/constants/apps';
import type { AppField } from '@/types/app';
import { toSmallLetters } from '@/utils/text/latinise';
import { ParseErrors } from './messages';
import type { Parse } from './parse';
import {
  type ArgumentState,
  closes,
  EM_DASH,
  END,
  isBlank,
  isQuote,
  type Next,
  type ParseState,
  QUOTE,
  type Steps,
  TICK,
} from './parse_state';

/** The `position` of the field that takes the rest of the line. */
const REST = -1;

/**
 * Compared exactly, so `True` isn't one of them when it is typed in a command.
 */
export const BOOLEANS = ['true', 'false'];

/** Whether a command may give a value to the field. */
export const isUsable = ({ type, readonly }: AppField) => type !== AppFieldTypes.MARKDOWN && !readonly;

/** Reads on from the first word that is no part of the command's name. */
export function readArguments(parse: Parse, { autocompleteMode }: { autocompleteMode: boolean }): void {
  // Fields left out here can't be reached by flag or by position. Without a form the list is
  // empty, and any argument fails.
  const fields = parse.resolvedForm?.fields?.filter(isUsable) ?? [];
  parse.state = 'StartParameter';
  // Goes back to the start of the word that turned out not to be a subcommand, so that it is read
  // as an argument.
  parse.i = parse.incompleteStart;
  parse.run(STEPS, { parse, fields, autocompleteMode, hasEquals: false });
}

/**
 * What the steps of one run share. Only `hasEquals` changes here; the results are gathered in
 * `parse`.
 */
interface Reading {
  parse: Parse;
  fields: readonly AppField[];
  autocompleteMode: boolean;
  /** Whether the current flag has had its "=". */
  hasEquals: boolean;
}

type Step = (reading: Reading, char: string) => Next;

/** Wraps a step that stores a value. Fails when there is no current field or when it has no name. */
const withField =
  (step: (reading: Reading, char: string, name: string) => Next): Step =>
  (reading, char) => {
    const { parse } = reading;
    if (!parse.field) return parse.fail(ParseErrors.MISSING_FIELD_VALUE);
    return parse.field.name ? step(reading, char, parse.field.name) : parse.fail(ParseErrors.MISSING_FIELD_NAME);
  };

/**
 * Reads up to the closing delimiter. Between double quotes, a backslash is dropped and the character after it is taken
 * as it is; between backticks, it is kept.
 */
const enclosedIn =
  (delimiter: typeof QUOTE | typeof TICK, closed: ParseState): Step =>
  ({ parse, autocompleteMode }, char) => {
    // While typing, an open delimiter is no error: the state stays as it is, so that suggestions
    // can tell which delimiter to close.
    if (char === END) {
      if (autocompleteMode) return;
      return parse.fail(delimiter === QUOTE ? ParseErrors.MISSING_QUOTE : ParseErrors.MISSING_TICK);
    }
    if (char === '\\' && delimiter === QUOTE) {
      parse.skip();
      // A backslash at the very end has nothing after it to take, so the state is kept and the
      // next step meets `END`.
      return parse.i < parse.command.length ? parse.take() : parse.state;
    }
    // `incompleteStart` still points at the opening delimiter, because the value was begun before
    // that was skipped. If it is at 10 and the closing one at 11, nothing lies between them and
    // the value is refused as empty.
    if (!closes(char, parse.command.charAt(parse.incompleteStart))) return parse.take();
    return parse.incompleteStart === parse.i - 1 ? parse.fail(ParseErrors.EMPTY_VALUE) : parse.skip(closed);
  };

const endValue = withField(({ parse, autocompleteMode }, char, name) => {
  const token = parse.incomplete;
  // While typing, a beginning such as `t` counts as a boolean, and so does an empty token.
  // Otherwise the whole word is needed.
  const isBoolean = BOOLEANS.some((word) => (autocompleteMode ? word.startsWith(token) : word === token));
  if (parse.field?.type === AppFieldTypes.BOOL && !isBoolean) {
    // A flag without a value means "true". The token after it is read again as the next argument.
    parse.values.set(name, 'true');
    // In `--power Late`, the cursor returns to the `L`, and `Late` becomes a bare argument. This
    // comes before the check for `END`, so that a word still being typed is treated in the same
    // way.
    parse.i = parse.incompleteStart;
    return 'StartParameter';
  }
  // The last token stays in `incomplete` instead of `values`, as it is the one to be completed.
  if (char === END && autocompleteMode) return;
  parse.values.set(name, token);
  parse.begin();
  return char === END ? undefined : 'ParameterSeparator';
});

const endElement = withField(({ parse, autocompleteMode }, char, name) => {
  if (char === END && autocompleteMode) return;
  // With `['cleo']` stored and `bob` just read, `[['cleo'], 'bob'].flat()` gives `['cleo',
  // 'bob']`.
  parse.values.set(name, [parse.values.get(name) ?? [], parse.incomplete].flat());
  parse.begin();
  return char === END ? undefined : 'MultiselectValueSeparator';
});

/**
 * A step looks at the character under the cursor, or `END`. Returning a state's name without
 * `skip` or `take` hands the same character to that state, and returning undefined ends the
 * reading.
 */
const STEPS: Steps<ArgumentState, Reading> = {
  StartParameter(reading, char) {
    if (char === END) return;
    if (char === '-') return reading.parse.skip('Flag1');
    // An em dash counts as both hyphens, since some phone keyboards turn `--` into it.
    return char === EM_DASH ? beginFlag(reading, 1) : beginBareArgument(reading);
  },

  ParameterSeparator({ parse }, char) {
    parse.incompleteStart = parse.i;
    // No blank is required here: in `"a"b`, the `b` starts the next argument.
    return isBlank(char) ? parse.skip() : 'StartParameter';
  },

  Rest: withField(({ parse, autocompleteMode }, char, name) => {
    // Blanks, quotes and dashes are taken as they are, so a flag typed after this point is part of
    // the text.
    if (char !== END) return parse.take();
    if (!autocompleteMode) parse.values.set(name, parse.incomplete);
    return undefined;
  }),

  // One hyphen is already behind the cursor. `-days` and `--days` are the same flag, and a bare
  // argument can't begin with a hyphen.
  Flag1: (reading, char) => beginFlag(reading, char === '-' ? 1 : 0),

  Flag({ parse, fields, autocompleteMode }, char) {
    if (char === END && autocompleteMode) return;
    if (char !== END && char !== '=' && !isBlank(char)) return parse.take();
    const flagName = parse.incomplete;
    // Flags go by the field's label, in any case, while values are stored under its name.
    const field = fields.find(({ label }) => label && toSmallLetters(label) === toSmallLetters(flagName));
    if (!field) return parse.fail(ParseErrors.UNEXPECTED_FLAG, { flagName });
    parse.field = field;
    return parse.begin('FlagValueSeparator');
  },

  FlagValueSeparator(reading, char) {
    const { parse, autocompleteMode, hasEquals } = reading;
    parse.incompleteStart = parse.i;
    if (char === END && autocompleteMode) return;
    if (isBlank(char)) return parse.skip();
    if (char !== '=') return 'StartValue';
    reading.hasEquals = true;
    // `hasEquals` was read before the line above set the new value. In `--days = 3` it is false at
    // the `=`, and the reading goes on; at a second `=` it is true.
    return hasEquals ? parse.fail(ParseErrors.MULTIPLE_EQUAL) : parse.skip();
  },

  StartValue({ parse }, char) {
    // Must come before the delimiter is skipped, so that `incompleteStart` points at it.
    parse.begin();
    if (isQuote(char)) return parse.skip('QuotedValue');
    if (char === TICK) return parse.skip('TickValue');
    if (isBlank(char)) return parse.fail(ParseErrors.UNEXPECTED_WHITESPACE);
    if (char !== '[') return 'NonspaceValue';
    return parse.field?.multiselect ? parse.skip('MultiselectStart') : parse.fail(ParseErrors.UNEXPECTED_LIST);
  },

  // Only a blank or the end closes a bare value, so `a=b` and `a"b` stay whole.
  NonspaceValue: ({ parse }, char) => (char === END || isBlank(char) ? 'EndValue' : parse.take()),
  QuotedValue: enclosedIn(QUOTE, 'EndQuotedValue'),
  TickValue: enclosedIn(TICK, 'EndTickedValue'),
  EndValue: endValue,
  EndQuotedValue: endValue,
  EndTickedValue: endValue,

  MultiselectStart: withField(({ parse }, char, name) => {
    // Runs again for blanks after the `[`, when there is no element to lose yet. A second list for
    // the same field replaces the first, and `[]` stores an empty one.
    parse.values.set(name, []);
    if (isBlank(char)) return parse.skip();
    return char === ']' ? parse.skip('ParameterSeparator') : 'MultiselectStartValue';
  }),

  MultiselectStartValue({ parse, autocompleteMode }, char) {
    parse.begin();
    if (char === END) return autocompleteMode ? undefined : parse.fail(ParseErrors.MISSING_LIST_END);
    if (isQuote(char)) return parse.skip('MultiselectQuotedValue');
    if (char === TICK) return parse.skip('MultiselectTickValue');
    if (isBlank(char)) return parse.fail(ParseErrors.UNEXPECTED_WHITESPACE);
    // Lets `[a,]` pass as `[a]`, whereas `[,a]` and `[a,,b]` fail on the next line.
    if (char === ']') return 'MultiselectValueSeparator'; // after a comma
    return char === ',' ? parse.fail(ParseErrors.UNEXPECTED_COMMA) : 'MultiselectNonspaceValue';
  },

  MultiselectNonspaceValue: ({ parse }, char) =>
    [END, ',', ']'].includes(char) || isBlank(char) ? 'MultiselectEndValue' : parse.take(),
  MultiselectQuotedValue: enclosedIn(QUOTE, 'MultiselectEndQuotedValue'),
  MultiselectTickValue: enclosedIn(TICK, 'MultiselectEndTickedValue'),
  MultiselectEndValue: endElement,
  MultiselectEndQuotedValue: endElement,
  MultiselectEndTickedValue: endElement,

  MultiselectValueSeparator({ parse, autocompleteMode }, char) {
    if (char === END) return autocompleteMode ? undefined : parse.fail(ParseErrors.MISSING_LIST_END);
    if (char === ']') return parse.skip('ParameterSeparator');
    if (char === ',') return parse.skip('MultiselectNextValue');
    // `[a b]` fails at the `b`: elements need a comma between them, or quotes around the blank.
    return isBlank(char) ? parse.skip() : parse.fail(ParseErrors.UNEXPECTED_CHARACTER);
  },

  MultiselectNextValue: ({ parse }, char) => (isBlank(char) ? parse.skip() : 'MultiselectStartValue'),
};

/** `dashes` is the number of characters between the cursor and the flag's name. */
function beginFlag(reading: Reading, dashes: number) {
  reading.hasEquals = false;
  reading.parse.i += dashes;
  return reading.parse.begin('Flag');
}

function beginBareArgument({ parse, fields }: Reading) {
  // Flags leave `position` alone, so bare arguments are counted by themselves wherever the flags
  // stand.
  const positional = fields.find(({ position }) => position === parse.position + 1);
  const rest = fields.find(({ position, type }) => position === REST && type === AppFieldTypes.TEXT);
  // A rest field that already has a value, for example from its flag, isn't filled again; an empty
  // string counts as free.
  const isRestFree = rest?.name && !parse.values.get(rest.name);
  if (!positional && !isRestFree) return parse.fail(ParseErrors.NO_ARGUMENT);
  parse.position++;
  parse.field = positional ?? rest;
  // `StartValue` begins the token itself, but `Rest` doesn't, so it is begun here.
  return positional ? 'StartValue' : parse.begin('Rest');
}
