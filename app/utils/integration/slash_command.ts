import { General } from '@/constants';
import type { ApiCommand, ApiCommandSuggestion } from '@/types/integration';
import { toSmallLetters } from '@/utils/text/latinise';
import { ensureString, isRecord } from '@/utils/values';

/** Commands of the server that only have an effect in the desktop client. */
const NEVER_OFFERED = ['collapse', 'expand', 'logout', 'shortcuts', 'search', 'settings'];

/** The status that a message such as "/away" sets; "" if it sets none. The message must begin with a slash. */
export function getStatusFromSlashCommand(message: string): string {
  const [command = ''] = message.split(/\s/, 1);
  const status = command.slice(1);
  return General.STATUS_COMMANDS.includes(status) ? status : '';
}

/** The command as the server expects it: with "--" for a phone keyboard's dash. "/code" keeps its indentation. */
export function normalizeCommand(message: string): string {
  const text = message.replaceAll('\u2014', '--');
  const [typedWord = ''] = text.split(/\s/, 1);
  const word = toSmallLetters(typedWord);
  const rest = text.slice(typedWord.length);
  return `${word} ${word === '/code' ? rest.trimEnd() : rest.trim()}`;
}

/** The commands that begin with `word`, including its slash, sorted together with the commands of apps. */
export function suggestCommands(
  word: string,
  commands: readonly ApiCommand[],
  ofApps: readonly ApiCommandSuggestion[] = [],
): ApiCommandSuggestion[] {
  const typed = word.slice(1);
  const ofServer = commands
    .filter(({ auto_complete, trigger }) => auto_complete && !NEVER_OFFERED.includes(trigger))
    .filter(({ display_name, trigger }) => trigger.startsWith(typed) || display_name.startsWith(typed))
    .map((command) => ({
      Complete: command.trigger,
      Suggestion: `/${command.trigger}`,
      Hint: command.auto_complete_hint,
      Description: command.auto_complete_desc,
      IconData: command.icon_url || command.autocomplete_icon_data || '',
    }));
  return [...ofApps, ...ofServer].sort((one, other) =>
    one.Suggestion.toLowerCase() < other.Suggestion.toLowerCase() ? -1 : 1,
  );
}

// Plug-ins provide these two lists, so each field is checked.

export const readCommands = (answer: unknown): ApiCommand[] =>
  recordsIn(answer)
    .map((command) => ({
      id: ensureString(command.id),
      trigger: ensureString(command.trigger),
      display_name: ensureString(command.display_name),
      auto_complete: command.auto_complete === true,
      auto_complete_hint: ensureString(command.auto_complete_hint),
      auto_complete_desc: ensureString(command.auto_complete_desc),
      icon_url: ensureString(command.icon_url),
      autocomplete_icon_data: ensureString(command.autocomplete_icon_data),
    }))
    .filter(({ trigger }) => trigger);

export const readSuggestions = (answer: unknown): ApiCommandSuggestion[] =>
  recordsIn(answer)
    .map((suggestion) => ({
      Complete: ensureString(suggestion.Complete),
      Suggestion: ensureString(suggestion.Suggestion),
      Hint: ensureString(suggestion.Hint),
      Description: ensureString(suggestion.Description),
      IconData: ensureString(suggestion.IconData),
    }))
    .filter(({ Complete }) => Complete);

const recordsIn = (answer: unknown) => (Array.isArray(answer) ? answer.filter(isRecord) : []);
