import type { IntlShape } from 'react-intl';
import type { AppBinding, AppField, AppForm } from '@/types/app';
import type { CatalogueText } from '@/utils/server/client_error';
import { toSmallLetters } from '@/utils/text/latinise';
import { ParseErrors } from './messages';
import type { ParseState, Steps } from './parse_state';

/** A value as it was typed: a text, or the elements of a list in brackets. */
export type TypedText = string | string[];

/**
 * The state of parsing one command. The state machines in `parsed_command.ts` and `arguments.ts` change it in place.
 */
export class Parse {
  state: ParseState = 'Start';
  /** The cursor, in UTF-16 units. */
  i = 0;
  /** The word, flag or value that is being read, and where it begins. */
  incomplete = '';
  incompleteStart = 0;
  /** How many arguments without a flag there were. */
  position = 0;
  /** The values read so far, by field name. */
  readonly values = new Map<string, TypedText>();
  /** The labels of the matched bindings, as a path: "/weather/forecast". */
  location = '';
  error = '';
  /** The last binding that matched. */
  binding?: AppBinding;
  resolvedForm?: AppForm;
  /** The field whose value is being read. */
  field?: AppField;

  constructor(
    readonly command: string,
    readonly intl: IntlShape,
  ) {}

  /** Whether the word that is being read is the binding's label. */
  findBindings({ label }: AppBinding): boolean {
    return Boolean(label) && toSmallLetters(label ?? '') === toSmallLetters(this.incomplete);
  }

  /** Takes steps until one of them stops or fails. */
  run<State extends ParseState, Subject>(steps: Steps<State, Subject>, subject: Subject): void {
    const known: Partial<Steps<ParseState, Subject>> = steps;
    while (this.state !== 'Error') {
      const step = known[this.state];
      const next = step
        ? step(subject, this.command.charAt(this.i))
        : this.fail(ParseErrors.UNEXPECTED_STATE, { state: this.state });
      if (!next) return;
      this.state = next;
    }
  }

  /** Passes over the character at the cursor. */
  skip(next = this.state): ParseState {
    this.i++;
    return next;
  }

  /** Adds the character at the cursor to the token. */
  take(): ParseState {
    this.incomplete += this.command.charAt(this.i);
    return this.skip();
  }

  /** Begins a new token at the cursor. */
  begin(next = this.state): ParseState {
    this.incomplete = '';
    this.incompleteStart = this.i;
    return next;
  }

  fail(reason: CatalogueText, values?: Record<string, string>): ParseState {
    return this.asError(this.intl.formatMessage(reason, values)).state;
  }

  asError(message: string): this {
    this.state = 'Error';
    this.error = message;
    return this;
  }
}
