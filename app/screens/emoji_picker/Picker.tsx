/*
 * Joins the picker's view to the store. Emoji, setting, recent reactions and skin tone come from
 * the database given here, and the tutorial flag from a query that takes none, so the view draws
 * again when one changes.
 */
import { Tutorial } from '@/constants/tutorial';
import { observeTutorialWatched } from '@/database/queries/app/global';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { observeSkinTone, queryAllCustomEmojis } from '@/database/queries/emoji';
import { observeRecentReactions } from '@/database/queries/system';
import { withObservables } from '@/hooks/with_observables';
import { PickerView } from './PickerView';

export const Picker = withObservables([], ({ database }) => ({
  customEmojis: queryAllCustomEmojis(database).observe(),
  customEmojisEnabled: observeConfigBooleanValue(database, 'EnableCustomEmoji'),
  recentEmojis: observeRecentReactions(database),
  skinTone: observeSkinTone(database),
  tutorialWatched: observeTutorialWatched(Tutorial.EMOJI_SKIN_SELECTOR),
}))(PickerView);
