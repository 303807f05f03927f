/*
 * Asks the user before a bookmark is deleted, and reports a deletion that failed. The two
 * functions don't call each other: the caller passes the deletion as `onYes`, and can use the
 * boolean from deleteOrAlert to decide what happens next.
 */
import type { IntlShape } from 'react-intl';
import { Alert } from 'react-native';
import { deleteChannelBookmark } from '@/actions/remote/bookmark';
import { t } from '@/i18n/messages';
import type { ApiChannelBookmark } from '@/types/bookmark';
import { getFullErrorMessage } from '@/utils/server/client_error';

export const DELETE_BOOKMARK = { id: t('channel_bookmark.delete.confirm_title'), defaultMessage: 'Delete bookmark' };
const QUESTION = {
  id: t('channel_bookmark.delete.confirm'),
  defaultMessage: 'You sure want to delete the bookmark {displayName}?',
};
const YES = { id: t('channel_bookmark.delete.yes'), defaultMessage: 'Yes' };
const CANCEL = { id: t('channel_bookmark.add.file_cancel'), defaultMessage: 'Cancel' };
const FAILED = { id: t('channel_bookmark.delete.failed_title'), defaultMessage: 'Error deleting bookmark' };
const DETAILS = { id: t('channel_bookmark.delete.failed_detail'), defaultMessage: 'Details: {error}' };

/**
 * Returns without waiting for an answer. The result of `onYes` isn't awaited here, so an async
 * callback has to deal with its own failures. Cancel has no handler, so it just closes the alert.
 */
export const confirmDeletion = ({ formatMessage }: IntlShape, displayName: string, onYes: () => void) =>
  Alert.alert(formatMessage(DELETE_BOOKMARK), formatMessage(QUESTION, { displayName }), [
    { text: formatMessage(YES), style: 'destructive', isPreferred: true, onPress: onYes },
    { text: formatMessage(CANCEL), style: 'cancel' },
  ]);

/** Deletes a bookmark. If that fails, tells the user why and returns false. */
export async function deleteOrAlert(intl: IntlShape, serverUrl: string, { channel_id, id }: ApiChannelBookmark) {
  // A failure is read from `error` in the result, which is what turns it into an alert and a
  // false.
  const { error } = await deleteChannelBookmark(serverUrl, channel_id, { bookmarkId: id });
  if (!error) return true;
  // The alert isn't awaited, so the caller gets false while the message is still on screen.
  Alert.alert(intl.formatMessage(FAILED), intl.formatMessage(DETAILS, { error: getFullErrorMessage(error, intl) }));
  return false;
}
