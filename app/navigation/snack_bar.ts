/** The short messages at the bottom of the screen, some with a way to undo what they tell of. */
import { Screens } from '@/constants';
import { SNACK_BAR_TYPE, type SnackBarType } from '@/constants/snack_bar';
import { fieldsOf } from '@/utils/values';
import { showOverlay } from './navigation';

export interface SnackBarProps {
  barType: SnackBarType;
  /** For the placeholders of the message. */
  messageValues?: Record<string, number | string>;
  /** Undoes what the message tells of. */
  onAction?: () => void;
  /** The screen that the message belongs to. The message closes when any other screen opens or closes. */
  sourceScreen?: string;
}

/** An action, which may resolve to an `error`. */
type Undo = () => unknown;

const { FAVORITE_CHANNEL, FOLLOW_THREAD, MUTE_CHANNEL, UNFAVORITE_CHANNEL, UNFOLLOW_THREAD, UNMUTE_CHANNEL } =
  SNACK_BAR_TYPE;

export const showSnackBar = (props: SnackBarProps) => showOverlay(Screens.SNACK_BAR, { passProps: { ...props } });

export const showMuteChannelSnackbar = (undo: Undo, { muted }: { muted: boolean }) =>
  showSnackBar({ barType: muted ? MUTE_CHANNEL : UNMUTE_CHANNEL, onAction: tellingFailure(undo) });

export const showFavoriteChannelSnackbar = (undo: Undo, { favorited }: { favorited: boolean }) =>
  showSnackBar({ barType: favorited ? FAVORITE_CHANNEL : UNFAVORITE_CHANNEL, onAction: tellingFailure(undo) });

export const showThreadFollowingSnackbar = (undo: Undo, { following }: { following: boolean }) =>
  showSnackBar({ barType: following ? FOLLOW_THREAD : UNFOLLOW_THREAD, onAction: tellingFailure(undo) });

export const showAddChannelMembersSnackbar = (numMembers: number) =>
  showSnackBar({
    barType: SNACK_BAR_TYPE.ADD_CHANNEL_MEMBERS,
    sourceScreen: Screens.CHANNEL_ADD_MEMBERS,
    messageValues: { numMembers },
  });

export const showRemoveChannelUserSnackbar = () =>
  showSnackBar({ barType: SNACK_BAR_TYPE.REMOVE_CHANNEL_USER, sourceScreen: Screens.MANAGE_CHANNEL_MEMBERS });

const tellingFailure = (undo: Undo) => async () => {
  if (fieldsOf(await undo()).error) await showSnackBar({ barType: SNACK_BAR_TYPE.UNDO_FAILED });
};
