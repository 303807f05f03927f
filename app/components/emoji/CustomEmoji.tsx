import { observeConfigBooleanValue } from '@/database/queries/config';
import { queryCustomEmojisByName } from '@/database/queries/emoji';
import { withObservables } from '@/hooks/with_observables';
import { CustomEmojiView } from './CustomEmojiView';

/** One of the server's custom emoji. It appears as soon as it is in the database. */
export const CustomEmoji = withObservables(['name'], ({ database, name }) => ({
  isEnabled: observeConfigBooleanValue(database, 'EnableCustomEmoji'),
  stored: queryCustomEmojisByName(database, [name]).observe(),
}))(CustomEmojiView);
