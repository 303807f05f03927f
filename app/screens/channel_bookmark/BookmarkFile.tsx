/*
 * Lets the user pick one file for a bookmark, starts its upload and shows how that goes. A picked
 * file is turned into an `ApiFileInfo` without an id, announced through `onUploadStart` and handed
 * to the upload hook, which reports the end through `setBookmark`. Until there is a file, a button
 * opens the dialog; afterwards a card offers a replacement and, where it can help, a retry.
 */
import { hasFreshPress } from '@platform/media/fresh_press';
import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { useEffect, useEffectEvent, useRef } from 'react';
import { useIntl } from 'react-intl';
import { FilePickerUtil } from '@/actions/local/file_picker';
import { Button } from '@/components/Button';
import { ATTACH_FILE } from '@/components/bookmark/AddBookmark';
import { DEFAULT_SERVER_MAX_FILE_SIZE } from '@/constants/post_draft';
import { observeConfigIntValue } from '@/database/queries/config';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import type { ApiFileInfo } from '@/types/file';
import { type ExtractedFileInfo, fileSizeWarning, getExtensionFromMime } from '@/utils/file/file';
import { FileCard } from './FileCard';
import { useBookmarkUpload } from './use_bookmark_upload';

interface Props {
  channelId: string;
  disabled: boolean;
  initialFile?: ApiFileInfo;
  /** In bytes. */
  maxFileSize: number;
  /** Called when the user cancels the file dialog that opened first. */
  close?: () => void;
  onUploadStart: () => void;
  /** Called with the uploaded file or, after a failure that a retry may fix, with the picked file, which has no id. */
  setBookmark: (file: ApiFileInfo) => void;
}

const FAILED = {
  id: t('channel_bookmark.add.file_upload_error'),
  defaultMessage: 'Error uploading file. Please try again.',
};

function BookmarkFileView({ channelId, disabled, initialFile, maxFileSize, close, onUploadStart, setBookmark }: Props) {
  const intl = useIntl();
  const theme = useTheme();
  // A file with an id is already on the server, so the limit applies only to a newly picked one. A
  // file of exactly `maxFileSize` bytes passes: with a limit of 3, size 3 is accepted and size 4
  // is not.
  const isTooLarge = ({ id, size }: ApiFileInfo) => !id && size > maxFileSize;
  const { upload, start } = useBookmarkUpload(channelId, { isTooLarge, onEnd: setBookmark });
  // The parent marks its form as behind in `onUploadStart`. That has to come before `start`, or
  // the mark could be set after the end of the upload was reported.
  const send = (file: ApiFileInfo) => {
    onUploadStart();
    start(file);
  };
  const pick = useFileDialog(send, { opensAtOnce: !initialFile, onFirstCancel: close });

  // A file picked here takes precedence over the one the editor opened with. A cancelled dialog
  // starts no upload, so the card keeps what it showed.
  const file = upload?.file ?? initialFile;
  if (!file) {
    const text = intl.formatMessage(ATTACH_FILE);
    return <Button {...{ theme, text, disabled }} size="lg" iconName="paperclip" iconSize={20} onPress={pick} />;
  }
  // This is worked out on each render but shown only if the upload has failed. An oversized file
  // gets the size warning and no retry, as sending the same file again can't succeed.
  const failure = isTooLarge(file) ? fileSizeWarning(intl, maxFileSize) : intl.formatMessage(FAILED);
  return (
    <FileCard
      {...{ file, disabled }}
      progress={upload?.progress}
      error={upload?.hasFailed ? failure : undefined}
      onRetry={upload?.hasFailed && !isTooLarge(file) ? () => send(file) : undefined}
      onReplace={pick}
    />
  );
}

/**
 * Returns a function that opens the file dialog. `opensAtOnce` only works while the browser still counts the last
 * press: https://developer.mozilla.org/en-US/docs/Web/Security/User_activation
 */
function useFileDialog(
  onPick: (file: ApiFileInfo) => void,
  { opensAtOnce, onFirstCancel }: { opensAtOnce: boolean; onFirstCancel?: () => void },
) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const isInFront = useIsInFront();
  // Counts the dialogs opened so far, in a ref because the count has to outlive renders without
  // causing one.
  const dialogs = useRef(0);
  // Only the first file counts, and an empty selection is ignored.
  const receive = ([picked]: ExtractedFileInfo[]) => picked && onPick(toFileInfo(picked));

  async function pick() {
    dialogs.current++;
    const { error } = await new FilePickerUtil(intl, receive, { serverUrl }).attachFileFromFiles();
    // The count is read after the wait, so a second dialog opened meanwhile also prevents closing.
    // The editor closes only if its sole dialog so far ended without a file and the screen is
    // still in front.
    if (error && dialogs.current === 1 && isInFront()) onFirstCancel?.();
  }

  // An effect event sees the current props, so the effect below can run on mount alone without
  // listing them as dependencies.
  const begin = useEffectEvent(() => opensAtOnce && hasFreshPress() && pick());
  useEffect(() => void begin(), []);
  return pick;
}

/**
 * The result has no id, which marks the file as not yet uploaded. An unknown MIME type gives an
 * empty extension.
 */
const toFileInfo = ({ name = '', size = 0, mime_type, localPath }: ExtractedFileInfo): ApiFileInfo => ({
  ...{ name, size, mime_type, localPath },
  extension: getExtensionFromMime(mime_type) ?? '',
});

/** Picks the file of a bookmark, and uploads it at once. */
export const BookmarkFile = withObservables([], ({ database }) => ({
  maxFileSize: observeConfigIntValue(database, 'MaxFileSize', DEFAULT_SERVER_MAX_FILE_SIZE),
}))(BookmarkFileView);
