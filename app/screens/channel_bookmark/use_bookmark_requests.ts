/*
 * Sends the editor's record to the server as a new bookmark, an edit or a deletion, and closes the
 * editor once that has worked. Saving and deleting both run through `send`, which takes a request
 * that resolves to whether it succeeded. The request itself tells the user about a failure, so
 * `send` only has to leave the editor open.
 */
import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { useState } from 'react';
import { useIntl } from 'react-intl';
import { Alert } from 'react-native';
import { createChannelBookmark, editChannelBookmark } from '@/actions/remote/bookmark';
import { confirmDeletion, deleteOrAlert } from '@/components/bookmark/deletion';
import { useServerUrl } from '@/hooks/server_context';
import { useSubmit } from '@/hooks/use_submit';
import type { UnsavedForm } from '@/hooks/use_unsaved_form';
import { t } from '@/i18n/messages';
import type { ApiChannelBookmark } from '@/types/bookmark';
import { getErrorMessage } from '@/utils/server/client_error';
import { changesTo } from './bookmark_form';

const NOT_ADDED = { id: t('channel_bookmark.add.failed_title'), defaultMessage: 'Error adding bookmark' };
const NOT_EDITED = { id: t('channel_bookmark.edit.failed_title'), defaultMessage: 'Error editing bookmark' };
const DETAILS = { id: t('channel_bookmark.add_edit.failed_desc'), defaultMessage: 'Details: {error}' };

/** Saves or deletes the record and then closes the editor. After a failure the editor stays open, unchanged. */
export function useBookmarkRequests(
  { before, record }: { before?: ApiChannelBookmark; record?: ApiChannelBookmark },
  unsaved: UnsavedForm,
  close: () => Promise<void>,
) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const isInFront = useIsInFront();
  const [isDeleting, setDeleting] = useState(false);

  // Without a record nothing is sent. Whether the editor is in front is asked after the answer,
  // because the user may have moved on during the wait.
  async function send(request: (record: ApiChannelBookmark) => Promise<boolean>) {
    if (record && (await request(record)) && isInFront()) await close();
  }

  /** Returns whether the server has saved the record. Otherwise the user has been told why not. */
  async function saveOrAlert(edited: ApiChannelBookmark) {
    // An existing bookmark sends only its edited fields, a new one its whole record.
    const { error } = await unsaved.save(
      (): Promise<{ error?: unknown }> =>
        before
          ? editChannelBookmark(serverUrl, changesTo(before, edited))
          : createChannelBookmark(serverUrl, edited.channel_id, edited),
    );
    if (!error) return true;
    // Once the form is gone, an alert about it would appear over some other screen.
    if (!unsaved.isOpen()) return false;
    const details = intl.formatMessage(DETAILS, { error: getErrorMessage(error, intl) });
    Alert.alert(intl.formatMessage(before ? NOT_EDITED : NOT_ADDED), details);
    return false;
  }

  const saving = useSubmit(() => send(saveOrAlert), [record]);
  const askAndDelete = () =>
    confirmDeletion(intl, record?.display_name ?? '', async () => {
      // Set only after the user has confirmed, so the editor isn't busy while the question is
      // open.
      setDeleting(true);
      await send((deleted) => deleteOrAlert(intl, serverUrl, deleted));
      setDeleting(false);
    });
  return { isBusy: saving.isBusy || isDeleting, save: saving.submit, askAndDelete };
}
