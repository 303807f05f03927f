import type { IntlShape } from 'react-intl';
import type { AppBinding, AppForm } from '@/types/app';
import { readArguments } from './arguments';
import { ParseErrors } from './messages';
import { Parse } from './parse';
import { END, isBlank, type PathState, type Steps } from './parse_state';

export type FormResult = { form: AppForm; error?: undefined } | { form?: undefined; error: string };

export interface FormsCache {
  /** The form, with a submit call, of a command whose binding only says where to fetch it. */
  getSubmittableForm(location: string, binding: AppBinding): Promise<FormResult>;
}

/**
 * One reading of a command: `matchBinding`, then `parseForm`, in the same mode. In autocomplete mode it stops quietly
 * wherever the text ends, so that its state tells what is being typed; otherwise all that is unfinished is an error.
 */
export class ParsedCommand extends Parse {
  constructor(
    command: string,
    readonly formsCache: FormsCache,
    intl: IntlShape,
  ) {
    super(command, intl);
  }

  /** Follows the words down the tree of commands, and finds the form of the one that they end in. */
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

  /** Reads what follows the command's words into `values`. */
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

/** What one types for a command. Some apps put the slash into the label. */
export const commandWord = ({ label = '' }: AppBinding) => label.replace(/^\//, '');

interface Walk {
  parse: Parse;
  /** The top-level ones. */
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
    const word = parse.incomplete.toLowerCase();
    const binding = parse.binding
      ? parse.binding.bindings?.find(({ label }) => label?.toLowerCase() === word)
      : commands.find((command) => commandWord(command).toLowerCase() === word);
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
