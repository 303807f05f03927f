/** The states while the command's own words are read. */
export type PathState = 'Start' | 'Command' | 'EndCommand' | 'CommandSeparator';

/** The states while the command's arguments are read. */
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

/** The "character" after the end of the text. */
export const END = '';
export const QUOTE = '"';
export const TICK = '`';
/** Many phones put these in place of a typed `QUOTE`. Which of them depends on the language. */
const CURLY_QUOTES = ['\u201c', '\u201d', '\u201e'];
/** Many keyboards replace two typed hyphens with this. */
export const EM_DASH = '\u2014';

const isCurly = (char: string) => CURLY_QUOTES.includes(char);
export const isQuote = (char: string) => char === QUOTE || isCurly(char);

/** Whether a character closes what another one has opened. */
export const closes = (char: string, opening: string) => char === opening || (isCurly(char) && isCurly(opening));

export const isBlank = (char: string) => char === ' ' || char === '\t';

/** The next state, or undefined to stop in the current one. */
export type Next = ParseState | undefined;

/** A state machine: for each state, the step that handles the character at the cursor. */
export type Steps<State extends ParseState, Subject> = Record<State, (subject: Subject, char: string) => Next>;
