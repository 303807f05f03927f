import { COMMAND_SUGGESTION_ERROR } from '@/constants/apps';
import type { ApiChannel } from '@/types/channel';
import type { ApiCommandSuggestion } from '@/types/integration';
import type { ApiUser } from '@/types/user';
import { toSmallLetters } from '@/utils/text/latinise';

/** A suggestion. For a user or a channel, `item` is its record. */
export type CommandSuggestion = ApiCommandSuggestion &
  ({ type?: undefined } | { type: 'user'; item: ApiUser } | { type: 'channel'; item: ApiChannel });

/** Makes a suggestion. Missing texts are empty. */
export const row = ({
  Complete = '',
  Suggestion = '',
  Hint = '',
  Description = '',
  IconData = '',
}: Partial<ApiCommandSuggestion>): ApiCommandSuggestion => ({ Complete, Suggestion, Hint, Description, IconData });

/** Suggests a word, with the hint and description of its binding or field. */
export const wordRow = (word: string, about: { hint?: string; description?: string }, IconData?: string) =>
  row({ Complete: word, Suggestion: word, Hint: about.hint, Description: about.description, IconData });

export const errorRow = (Hint: string, Description?: string) =>
  row({ Hint, Description, IconData: COMMAND_SUGGESTION_ERROR });

export const beginsLike = (label: string, typed: string) => toSmallLetters(label).startsWith(toSmallLetters(typed));
