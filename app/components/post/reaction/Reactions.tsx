/*
 * Shows the reactions to a post as chips, and lets the user add, remove and inspect them. The
 * row's reactions are grouped by emoji, and each group becomes a chip that reports its presses
 * here. A press runs a request through `requests`, a long press opens the sheet of people who
 * reacted, and the last button opens the emoji picker. No result is kept here: a changed reaction
 * is seen when the parent passes a new row.
 */
import { useCallback } from 'react';
import { useIntl } from 'react-intl';
import { Keyboard, Pressable } from 'react-native';
import { addReaction, removeReaction } from '@/actions/remote/reaction';
import { keyOfRow, type PostRow } from '@/components/post/post_row';
import { CHIP_MARGIN } from '@/components/post/post_styles';
import { Portion } from '@/components/post/show_more/Portion';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import { Screens } from '@/constants';
import { MAX_ALLOWED_REACTIONS } from '@/constants/emoji';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { useOneRequest } from '@/hooks/use_one_request';
import { t } from '@/i18n/messages';
import { openAsBottomSheet } from '@/navigation/navigation';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';
import { ADD_REACTION, openReactionPicker } from './open_reaction_picker';
import { Reaction } from './Reaction';
import { useReactionGroups } from './use_reaction_groups';

interface Props {
  row: PostRow;
  /** The name of the screen whose list contains the post. */
  location: string;
}

/**
 * Every chip costs the same, however many people it counts. As a constant outside the component,
 * the function is the same one at each render.
 */
const costOfReaction = () => 20;

/** Draws a chip for each emoji, and the button that adds a reaction. The parent must wrap them into lines. */
export function Reactions({ row, location }: Props) {
  const intl = useIntl();
  const theme = useTheme();
  const serverUrl = useServerUrl();
  const requests = useOneRequest();
  const groups = useReactionGroups(row.reactions);
  const postId = row.post.id;
  // A closed channel overrules both rights, so its chips can be seen and held but a press changes
  // nothing.
  const canAdd = row.canAddReaction && !row.areReactionsDisabled;
  const canRemove = row.canRemoveReaction && !row.areReactionsDisabled;

  // The callback stays the same while its dependencies do, which lets the memoized chips skip
  // renders. The chip passes its name and state, so one function serves all of them.
  const toggle = useCallback(
    (emojiName: string, { highlight: isMine }: { highlight: boolean }) => {
      // Each direction needs its own right. With `canAdd` false and `canRemove` true, a press on
      // the user's own emoji removes it, and a press on another's does nothing.
      if (!(isMine ? canRemove : canAdd)) return;
      // The emoji's name is passed along with the request. A second press on a chip whose request
      // is still running sends nothing.
      void requests.run(() => (isMine ? removeReaction : addReaction)(serverUrl, postId, emojiName), emojiName);
    },
    [canAdd, canRemove, requests, serverUrl, postId],
  );
  const showReactors = useCallback(
    (initialEmoji: string) => {
      Keyboard.dismiss();
      void openAsBottomSheet({
        closeButtonId: 'close-post-reactions',
        props: { initialEmoji, location, postId },
        screen: Screens.REACTIONS,
        theme,
        title: intl.formatMessage({ id: t('post.reactions.title'), defaultMessage: 'Reactions' }),
      });
    },
    [location, postId, theme, intl],
  );
  // The limit is on different emojis, not on people. When it is reached, the button goes, but a
  // press on a chip can still join its group. The key is the group's name, so a chip keeps its
  // identity, and its animated number, while its count changes.
  return (
    <>
      <Portion part={`${keyOfRow(row)} reactions`} items={groups} costOf={costOfReaction}>
        {(shown) =>
          shown.map(({ emojiName, userIds }) => (
            <Reaction
              key={emojiName}
              count={userIds.length}
              emojiName={emojiName}
              highlight={userIds.includes(row.scope.currentUserId)}
              onLongPress={showReactors}
              onPress={toggle}
            />
          ))
        }
      </Portion>
      {canAdd && groups.length < MAX_ALLOWED_REACTIONS && <AddReaction postId={postId} />}
    </>
  );
}

/**
 * Does no check of its own: the parent only draws it if the user may add a reaction and there is
 * room for another emoji.
 */
function AddReaction({ postId }: { postId: string }) {
  const intl = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const serverUrl = useServerUrl();
  const openPicker = usePreventDoubleTap(() => openReactionPicker(intl, theme, { serverUrl, postId }));
  return (
    <Pressable
      role="button"
      aria-label={intl.formatMessage(ADD_REACTION)}
      onPress={openPicker}
      style={dimsOnPress(styles.add)}
    >
      <TouchMargin size={CHIP_MARGIN} />
      <GlimmarkIcon name="emoticon-plus-outline" size={24} style={styles.glyph} />
    </Pressable>
  );
}

/**
 * The button is at least 32 high like a chip, and `alignSelf` stretches it to the height of its
 * line when a chip there is higher.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  add: {
    alignItems: 'center',
    alignSelf: 'stretch',
    backgroundColor: changeOpacity(centerChannelColor, 0.08),
    borderRadius: 4,
    justifyContent: 'center',
    minHeight: 32,
    width: 36,
  },
  glyph: { color: changeOpacity(centerChannelColor, 0.5) },
}));
