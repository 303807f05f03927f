import type { IntlShape } from 'react-intl';
import type { AppBinding, AppForm } from '@/types/app';
import { toSmallLetters } from '@/utils/text/latinise';
import { readArguments } from './arguments';
import { ParseErrors } from './messages';
import { Parse } from './parse';
import { END, isBlank, type PathState, type Steps } from './parse_state';

export type FormResult = { form: AppForm; error?: undefined } | { form?: undefined; error: string };

export interface FormsCache {
  /** Gets the form of a command whose binding only tells where to fetch it. The form has a `submit` call. */
  getSubmittableForm(location: string, binding: AppBinding): Promise<FormResult>;
}

/**
 * Parses one command. Call `matchBinding`, then `parseForm`, in the same mode. In autocomplete mode, the parser stops
 * where the text ends, and its state tells what is being typed. Otherwise an unfinished command is an error.
 */
export class ParsedCommand extends Parse {
  constructor(
    command: string,
    readonly formsCache: FormsCache,
    intl: IntlShape,
  ) {
    super(command, intl);
  }

  /** Matches the command's words with the tree of bindings, and finds the form of the last one. */
  async matchBinding(
    commands: readonly AppBinding[],
    { autocompleteMode = false }: { autocompleteMode?: boolean } = {},
  ): Promise<this> {
    if (commands.length) this.run(PATH_STEPS, { parse: this, commands, autocompleteMode });
    else this.fail(ParseErrors.NO_BINDINGS);
    if (this.state === 'Error') return this;

    const { binding, command } = this;
    if (binding && !binding.bindings?.length) await this.#resolveForm(binding);
    else if (!autocompleteMode) this.fail(binding ? ParseErrors.NON_LEAF : ParseErrors.NO_MATCH, { command });
    return this;
  }

  /** Reads the arguments after the command's words into `values`. */
  parseForm(autocompleteMode = false): this {
    if (this.state !== 'Error' && this.resolvedForm) readArguments(this, { autocompleteMode });
    return this;
  }

  async #resolveForm(binding: AppBinding) {
    const { form, submit } = binding;
    if (Boolean(form) === Boolean(submit)) {
      this.fail(ParseErrors.PARSER, { error: 'unreachable: invalid binding, neither or both Submit and Form' });
    } else if (!form || form.submit) {
      this.resolvedForm = form ?? { submit };
    } else {
      const fetched = await this.formsCache.getSubmittableForm(this.location, binding);
      if (fetched.form) this.resolvedForm = fetched.form;
      else this.asError(fetched.error);
    }
  }
}

/** The word that a user types for a command. Some apps include the slash in the label. */
export const commandWord = ({ label = '' }: AppBinding) => label.replace(/^\//, '');

interface Walk {
  parse: Parse;
  /** The top-level commands. */
  commands: readonly AppBinding[];
  autocompleteMode: boolean;
}

const PATH_STEPS: Steps<PathState, Walk> = {
  Start: ({ parse }, char) => (char === '/' ? parse.begin(parse.skip('Command')) : parse.fail(ParseErrors.NO_SLASH)),

  Command({ parse, autocompleteMode }, char) {
    if (char === END && autocompleteMode) return;
    return char === END || isBlank(char) ? 'EndCommand' : parse.take();
  },

  EndCommand({ parse, commands }) {
    const word = toSmallLetters(parse.incomplete);
    const binding = parse.binding
      ? parse.binding.bindings?.find((binding) => parse.findBindings(binding))
      : commands.find((command) => toSmallLetters(commandWord(command)) === word);
    if (!binding) return;
    parse.binding = binding;
    parse.location += `/${binding.label}`;
    return 'CommandSeparator';
  },

  CommandSeparator({ parse }, char) {
    if (isBlank(char)) return parse.skip();
    parse.state = parse.begin('Command');
    return char === END ? undefined : 'Command';
  },
};
