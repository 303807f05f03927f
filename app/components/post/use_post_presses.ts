/*
 * Decides what a press on a post in a list does. A short press waits for the keyboard to close,
 * then removes the post, shows it in its channel or opens its thread, depending on the post and
 * the screen. A long press opens the options, unless the post has none to offer.
 */
import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { Keyboard } from 'react-native';
import { removePost } from '@/actions/local/post';
import { fetchAndSwitchToThread } from '@/actions/remote/thread_switch';
import { useOpenPostOptions } from '@/components/post/options/use_open_post_options';
import { Screens } from '@/constants';
import type { PostModel } from '@/database/models/post';
import { useHideExtraKeyboardIfNeeded } from '@/hooks/extra_keyboard';
import { useServerUrl } from '@/hooks/server_context';
import { showPermalink } from '@/navigation/permalink';
import { fromAutoResponder, isPostEphemeral, isPostPendingOrFailed, isSystemMessage } from '@/utils/post/post';
import type { PostRow } from './post_row';

/** How many milliseconds to wait at most until the keyboard has closed. */
const KEYBOARD_DELAY = 300;

/** Screens that show posts outside of their channels. */
const COLLECTIONS: readonly string[] = [
  Screens.SAVED_MESSAGES,
  Screens.MENTIONS,
  Screens.SEARCH,
  Screens.PINNED_MESSAGES,
];

export function usePostPresses(
  { post, canDelete }: PostRow,
  location: string,
  { showAddReaction }: { showAddReaction: boolean },
) {
  const serverUrl = useServerUrl();
  const openOptions = useOpenPostOptions(location, { showAddReaction });
  const isInFront = useIsInFront();

  const onPress = useHideExtraKeyboardIfNeeded(
    () => afterKeyboard(() => openPost(serverUrl, post, { location, isInFront })),
    [serverUrl, post, location, isInFront],
  );

  const onLongPress = useHideExtraKeyboardIfNeeded(() => {
    // A system message has options only for those who may delete it.
    if (isPostEphemeral(post) || isPostPendingOrFailed(post) || (isSystemMessage(post) && !canDelete)) return;
    openOptions(post);
  }, [post, canDelete, openOptions]);

  return { onPress, onLongPress };
}

/** Runs `act` at once, or when the keyboard has closed that the press has just dismissed. */
function afterKeyboard(act: () => unknown) {
  if (!Keyboard.isVisible()) return act();
  // The event and the timer both lead here, and the first one cancels the other, so `act` runs
  // once.
  const run = () => {
    hidden.remove();
    clearTimeout(timer);
    act();
  };
  const hidden = Keyboard.addListener('keyboardDidHide', run);
  // Without this, a press would be lost if the event didn't come.
  const timer = setTimeout(run, KEYBOARD_DELAY);
  return undefined;
}

function openPost(
  serverUrl: string,
  post: PostModel,
  { location, isInFront }: { location: string; isInFront: () => boolean },
) {
  const isCollected = COLLECTIONS.includes(location);
  // Comes before the check of the screen, so an ephemeral post is removed even if another screen
  // is in front by now.
  if (isPostEphemeral(post) && !isCollected) return removePost(serverUrl, post);
  // Asked only now because another screen may have opened during the wait for the keyboard.
  if (!isInFront()) return undefined;
  if (isCollected) return showPermalink(serverUrl, '', post.id);
  const hasThread = (!isSystemMessage(post) || fromAutoResponder(post)) && !isPostPendingOrFailed(post);
  const leadsToThread = location === Screens.CHANNEL || location === Screens.PERMALINK;
  // A reply opens the thread of its root, and a post without a root opens its own.
  return hasThread && leadsToThread ? fetchAndSwitchToThread(serverUrl, post.rootId || post.id) : undefined;
}
