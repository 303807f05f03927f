/*
 * Draws the rows of a file's menu, without the sheet or popup around them. Downloading and copying
 * are only reported to the parent through `onAction`, while opening the file's post is done here.
 * Each of these also closes the menu through `close`.
 */
import { BaseOption } from '@/components/post/options/BaseOption';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { showPermalink } from '@/navigation/permalink';
import type { ApiFileInfo } from '@/types/file';
import type { FileRun } from './Toasts';

interface Props {
  fileInfo: ApiFileInfo;
  canDownloadFiles: boolean;
  canCopyLink: boolean;
  /** Is called directly in the press handler: browsers allow the clipboard only shortly after a press. */
  onAction: (action: FileRun['action']) => void;
  /** Closes the sheet or menu. */
  close: () => unknown;
}

export function OptionMenus({ fileInfo, canDownloadFiles, canCopyLink, onAction, close }: Props) {
  const serverUrl = useServerUrl();

  // Reports the action before closing, so nothing is awaited between the press and `onAction`.
  function start(action: FileRun['action']) {
    onAction(action);
    close();
  }

  // Waits until the menu has closed before it navigates. For a file without a post, the press does
  // nothing and the menu stays open.
  async function openInChannel() {
    if (!fileInfo.post_id) return;
    await close();
    await showPermalink(serverUrl, '', fileInfo.post_id);
  }

  return (
    <>
      {canDownloadFiles && (
        <BaseOption
          i18nId={t('screen.search.results.file_options.download')}
          defaultMessage="Download"
          iconName="download-outline"
          onPress={() => start('downloading')}
        />
      )}
      <BaseOption
        i18nId={t('screen.search.results.file_options.open_in_channel')}
        defaultMessage="Open in channel"
        iconName="globe"
        onPress={openInChannel}
      />
      {canCopyLink && (
        <BaseOption
          i18nId={t('screen.search.results.file_options.copy_link')}
          defaultMessage="Copy link"
          iconName="link-variant"
          onPress={() => start('copying')}
        />
      )}
    </>
  );
}
