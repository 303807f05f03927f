import type { IntlShape } from 'react-intl';
import { toggleReaction } from '@/actions/remote/reaction';
import { Screens } from '@/constants';
import type { Theme } from '@/constants/preferences';
import { t } from '@/i18n/messages';
import { openAsBottomSheet } from '@/navigation/navigation';

export const ADD_REACTION = { id: t('mobile.post_info.add_reaction'), defaultMessage: 'Add Reaction' };

/** Opens the emoji picker for a post. Choosing an emoji with which the user has reacted removes that reaction. */
export const openReactionPicker = (
  { formatMessage }: IntlShape,
  theme: Theme,
  { serverUrl, postId }: { serverUrl: string; postId: string },
) =>
  openAsBottomSheet({
    closeButtonId: 'close-add-reaction',
    props: { onEmojiPress: (emojiName: string) => void toggleReaction(serverUrl, postId, emojiName) },
    screen: Screens.EMOJI_PICKER,
    theme,
    title: formatMessage(ADD_REACTION),
  });
