import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { useState } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import { Alert } from 'react-native';
import { createChannelBookmark, editChannelBookmark } from '@/actions/remote/bookmark';
import { confirmDeletion, deleteOrAlert } from '@/components/bookmark/deletion';
import { useServerUrl } from '@/hooks/server_context';
import { useSubmit } from '@/hooks/use_submit';
import { t } from '@/i18n/messages';
import type { ApiChannelBookmark } from '@/types/bookmark';
import { getErrorMessage } from '@/utils/server/client_error';

const NOT_ADDED = { id: t('channel_bookmark.add.failed_title'), defaultMessage: 'Error adding bookmark' };
const NOT_EDITED = { id: t('channel_bookmark.edit.failed_title'), defaultMessage: 'Error editing bookmark' };
const DETAILS = { id: t('channel_bookmark.add_edit.failed_desc'), defaultMessage: 'Details: {error}' };

/** Saves or deletes the record and then closes the editor. After a failure the editor stays open, unchanged. */
export function useBookmarkRequests(record: ApiChannelBookmark | undefined, close: () => Promise<void>) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const isInFront = useIsInFront();
  const [isDeleting, setDeleting] = useState(false);

  async function send(request: typeof saveOrAlert) {
    if (record && (await request(intl, serverUrl, record)) && isInFront()) await close();
  }

  const saving = useSubmit(() => send(saveOrAlert), [record]);
  const askAndDelete = () =>
    confirmDeletion(intl, record?.display_name ?? '', async () => {
      setDeleting(true);
      await send(deleteOrAlert);
      setDeleting(false);
    });
  return { isBusy: saving.isBusy || isDeleting, save: saving.submit, askAndDelete };
}

/** Returns whether the server has saved the record. Otherwise the user has been told why not. */
async function saveOrAlert(intl: IntlShape, serverUrl: string, record: ApiChannelBookmark) {
  const { error } = record.id
    ? await editChannelBookmark(serverUrl, record)
    : await createChannelBookmark(serverUrl, record.channel_id, record);
  if (!error) return true;
  const details = intl.formatMessage(DETAILS, { error: getErrorMessage(error, intl) });
  Alert.alert(intl.formatMessage(record.id ? NOT_EDITED : NOT_ADDED), details);
  return false;
}
