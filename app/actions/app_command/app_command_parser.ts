import type { IntlShape } from 'react-intl';
import { appErrorText, doAppFetchForm } from '@/actions/remote/apps';
import { AppBindingLocations } from '@/constants/apps';
import { AppsManagerSingleton } from '@/managers/apps_manager';
import type { AppBinding, AppCall, AppContext, AppForm } from '@/types/app';
import type { ApiCommandSuggestion } from '@/types/integration';
import { createCallRequest } from '@/utils/integration/apps';
import { toSmallLetters } from '@/utils/text/latinise';
import { secureGetFromRecord } from '@/utils/values';
import { type CommandPlace, getAppContext } from './command_place';
import { CallErrors, ParseErrors } from './messages';
import { commandWord, type FormResult, type FormsCache, ParsedCommand } from './parsed_command';
import { beginsLike, type CommandSuggestion, wordRow } from './suggestion_rows';
import { suggest } from './suggestions';
import {
  addDefaultAndReadOnlyValues,
  type ComposedCall,
  composeCallRequest,
  expandOptions,
  getMissingFields,
} from './values';

export const parserErrorMessage = (intl: IntlShape, error: string) => intl.formatMessage(ParseErrors.PARSER, { error });

/**
 * Parses the commands that a server's apps offer in one channel or thread. Keeps no state from one text to the next.
 */
export class AppCommandParser implements CommandPlace, FormsCache {
  channelID = '';
  teamID = '';
  rootPostID = '';

  constructor(
    readonly serverUrl: string,
    readonly intl: IntlShape,
    { channelId, teamId, rootId }: { channelId: string; teamId?: string; rootId?: string },
  ) {
    this.setChannelContext(channelId, teamId, rootId);
  }

  /** Sets the place in which commands are typed from now on. */
  setChannelContext(channelID: string, teamID = '', rootPostID = ''): void {
    this.channelID = channelID;
    this.teamID = teamID;
    this.rootPostID = rootPostID;
  }

  isAppCommand(text: string): boolean {
    return this.getCommandBindings().some((binding) => {
      const name = toSmallLetters(`/${commandWord(binding)}`);
      return beginsLike(text, `${name} `) || toSmallLetters(text.trim()) === name;
    });
  }

  /** The commands whose word begins like the text. The text includes the slash. */
  getSuggestionsBase(text: string): ApiCommandSuggestion[] {
    return this.getCommandBindings().flatMap((binding) => {
      const word = commandWord(binding);
      const Suggestion = `/${word}`;
      return beginsLike(Suggestion, text) ? { ...wordRow(word, binding, binding.icon), Suggestion } : [];
    });
  }

  /** Suggests what may come next in a command. Never rejects: an error is shown as one of the suggestions. */
  async getSuggestions(text: string): Promise<CommandSuggestion[]> {
    return suggest(this, await this.#parse(text, { autocompleteMode: true }));
  }

  /** Gives the request that runs the command, or an `errorMessage`. */
  async composeCommandSubmitCall(text: string): Promise<ComposedCall> {
    const { intl } = this;
    const parsed = await this.#parse(text.replace(/\n+$/, ''));
    if (parsed.state === 'Error') return { errorMessage: parserErrorMessage(intl, parsed.error) };
    await addDefaultAndReadOnlyValues(this, parsed);
    const fieldName = getMissingFields(parsed)
      .map(({ label, name }) => label || name)
      .join(', ');
    if (fieldName) return { errorMessage: intl.formatMessage(CallErrors.FIELD_MISSING, { fieldName }) };
    return composeCallRequest(this, parsed, parsed.resolvedForm?.submit);
  }

  /**
   * Gives a copy of the command's form, filled in with the values that the text has so far, or an `errorMessage` if the
   * command has none.
   */
  async composeFormFromCommand(text: string): Promise<{ form?: AppForm; context?: AppContext; errorMessage?: string }> {
    const parsed = await this.#parse(text);
    const { binding, resolvedForm } = parsed;
    if (!binding || !resolvedForm) return { errorMessage: this.intl.formatMessage(CallErrors.NO_FORM) };
    const { values } = await expandOptions(this, parsed);
    const form = structuredClone(resolvedForm);
    for (const field of form.fields ?? []) field.value = secureGetFromRecord(values, field.name ?? '') || field.value;
    form.title ||= binding.location;
    return { form, context: await getAppContext(this, binding) };
  }

  getCommandBindings(): readonly AppBinding[] {
    return AppsManagerSingleton.getBindings(this.serverUrl, {
      location: AppBindingLocations.COMMAND,
      forThread: Boolean(this.rootPostID),
    });
  }

  /**
   * Fetches a command's form from its app, only once for each channel and thread, so that typing doesn't cause
   * requests.
   */
  async getSubmittableForm(location: string, binding: AppBinding): Promise<FormResult> {
    const { serverUrl, intl, channelID, rootPostID } = this;
    const key = `${channelID}-${rootPostID}-${location}`;
    const forThread = Boolean(rootPostID);
    const kept = AppsManagerSingleton.getCommandForm(serverUrl, key, { forThread });
    if (kept) return { form: kept };
    if (!binding.form?.source) return { error: intl.formatMessage(CallErrors.MISSING_SOURCE) };

    const fetched = await this.fetchSubmittableForm(binding.form.source, await getAppContext(this, binding));
    if (fetched.form) AppsManagerSingleton.setCommandForm(serverUrl, key, { form: fetched.form, forThread });
    return fetched;
  }

  /** Asks an app for a form by one of its calls. */
  async fetchSubmittableForm(call: AppCall, context: AppContext): Promise<FormResult> {
    const { serverUrl, intl } = this;
    const { data, error = {} } = await doAppFetchForm(serverUrl, createCallRequest(call, context), intl);
    return data?.form ? { form: data.form } : { error: appErrorText(intl, error) };
  }

  async #parse(text: string, { autocompleteMode = false }: { autocompleteMode?: boolean } = {}) {
    const parsed = new ParsedCommand(text, this, this.intl);
    await parsed.matchBinding(this.getCommandBindings(), { autocompleteMode });
    return parsed.parseForm(autocompleteMode);
  }
}
