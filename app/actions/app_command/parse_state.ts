/** Where the reading of a command's own words stands. */
export type PathState = 'Start' | 'Command' | 'EndCommand' | 'CommandSeparator';

/** Where the reading of its arguments stands. */
export type ArgumentState =
  | 'StartParameter'
  | 'ParameterSeparator'
  | 'Flag1'
  | 'Flag'
  | 'FlagValueSeparator'
  | 'StartValue'
  | 'NonspaceValue'
  | 'QuotedValue'
  | 'TickValue'
  | 'EndValue'
  | 'EndQuotedValue'
  | 'EndTickedValue'
  | 'MultiselectStart'
  | 'MultiselectStartValue'
  | 'MultiselectNonspaceValue'
  | 'MultiselectQuotedValue'
  | 'MultiselectTickValue'
  | 'MultiselectEndValue'
  | 'MultiselectEndQuotedValue'
  | 'MultiselectEndTickedValue'
  | 'MultiselectValueSeparator'
  | 'MultiselectNextValue'
  | 'Rest';

export type ParseState = PathState | ArgumentState | 'Error';

/** What is read behind the last character. */
export const END = '';
export const QUOTE = '"';
export const TICK = '`';
/** Keyboards make it of two hyphens. */
export const EM_DASH = '\u2014';

export const isBlank = (char: string) => char === ' ' || char === '\t';

/** The next state, or nothing to stop in this one. */
export type Next = ParseState | undefined;

/** One step of a state machine for each of its states, given the character at the cursor. */
export type Steps<State extends ParseState, Subject> = Record<State, (subject: Subject, char: string) => Next>;
