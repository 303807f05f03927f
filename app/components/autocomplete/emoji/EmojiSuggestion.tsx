/*
 * Feeds the emoji list from the database with the skin tone and the custom emojis, or with an
 * empty list in their place while the server's setting turns them off.
 */
import { of, switchMap } from 'rxjs';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { observeSkinTone, queryAllCustomEmojis } from '@/database/queries/emoji';
import { withObservables } from '@/hooks/with_observables';
import { EmojiSuggestionView } from './EmojiSuggestionView';

export const EmojiSuggestion = withObservables([], ({ database }) => ({
  customEmojis: observeConfigBooleanValue(database, 'EnableCustomEmoji').pipe(
    switchMap((isEnabled) => (isEnabled ? queryAllCustomEmojis(database).observe() : of([]))),
  ),
  skinTone: observeSkinTone(database),
}))(EmojiSuggestionView);
