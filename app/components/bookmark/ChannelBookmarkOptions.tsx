/*
 * Opens a sheet with the options for one bookmark and runs the option that the user picks. The
 * rights and the copy protection are turned into a list of options before the sheet opens, and
 * that one list sets both the sheet's height and its rows. Each row then finds its icon and label
 * in one table and its handler in another, both keyed by the option's name. The handlers leave the
 * sheet in different ways: editing closes it first, while deleting closes it only after success.
 */
import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { type MessageDescriptor, useIntl } from 'react-intl';
import { useIsCopyProtected } from '@/components/markdown/use_copy_sheet';
import { OptionItem } from '@/components/option/OptionItem';
import type { GlyphName } from '@/constants/glyphs';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import type { ApiChannelBookmark } from '@/types/bookmark';
import { confirmDeletion, deleteOrAlert } from './deletion';
import { openBookmarkEditor } from './open_editor';
import { openOptionSheet } from './option_sheet';
import { copyLink, shareBookmark, shareFile } from './sharing';

export interface BookmarkRights {
  canDeleteBookmarks: boolean;
  canDownloadFiles: boolean;
  canEditBookmarks: boolean;
  publicLinkEnabled: boolean;
}

type Option = 'edit' | 'copy' | 'share' | 'delete';

/**
 * Being a Record over Option, this doesn't compile until a new option has an icon and a label. The
 * return type of useActions demands a handler in the same way.
 */
const LOOKS: Record<Option, [GlyphName, MessageDescriptor]> = {
  edit: ['pencil-outline', { id: t('channel_bookmark.edit_option'), defaultMessage: 'Edit' }],
  copy: ['content-copy', { id: t('channel_bookmark.copy_option'), defaultMessage: 'Copy Link' }],
  share: ['share-variant-outline', { id: t('channel_bookmark.share_option'), defaultMessage: 'Share' }],
  delete: ['trash-can-outline', { id: t('channel_bookmark.delete_option'), defaultMessage: 'Delete' }],
};

/** Returns a function that opens the sheet with a bookmark's options. */
export function useBookmarkOptions(rights: BookmarkRights) {
  const theme = useTheme();
  const isCopyProtected = useIsCopyProtected();
  return (bookmark: ApiChannelBookmark) => {
    // The options are fixed when the sheet opens. A right that changes later doesn't add or remove
    // rows in a sheet that is already open.
    const options = optionsFor(bookmark, rights, { isCopyProtected });
    void openOptionSheet(theme, {
      title: bookmark.display_name,
      closeButtonId: 'close-channel-bookmark-actions',
      rowCount: options.length,
      rows: <ChannelBookmarkOptions bookmark={bookmark} options={options} />,
    });
  };
}

function optionsFor(
  { type, file }: ApiChannelBookmark,
  rights: BookmarkRights,
  { isCopyProtected }: { isCopyProtected: boolean },
) {
  const isLink = type === 'link';
  const options: Option[] = [];
  if (rights.canEditBookmarks) options.push('edit');
  // A link needs no further right to be copied, but a file must be in the database and public
  // links must be enabled. For a file with publicLinkEnabled false, canDownloadFiles and
  // canDeleteBookmarks true and canEditBookmarks false, the result is ['share', 'delete'], so the
  // sheet gets a rowCount of 2.
  if (!isCopyProtected && (isLink || (file && rights.publicLinkEnabled))) options.push('copy');
  if (isLink || rights.canDownloadFiles) options.push('share');
  if (rights.canDeleteBookmarks) options.push('delete');
  return options;
}

interface Props {
  bookmark: ApiChannelBookmark;
  options: readonly Option[];
}

function ChannelBookmarkOptions({ bookmark, options }: Props) {
  const { formatMessage } = useIntl();
  // The sheet isn't given the rights themselves, so the right to delete is read back from the
  // options. The editor needs it.
  const actions = useActions(bookmark, { canDeleteBookmarks: options.includes('delete') });
  // One wrapped function serves all rows, so the guard also sees a quick press on a second row.
  const run = usePreventDoubleTap((option: Option) => actions[option]());
  return options.map((option) => {
    const [icon, label] = LOOKS[option];
    return (
      <OptionItem
        key={option}
        type="default"
        icon={icon}
        label={formatMessage(label)}
        destructive={option === 'delete'}
        action={() => run(option)}
      />
    );
  });
}

function useActions(
  bookmark: ApiChannelBookmark,
  { canDeleteBookmarks }: { canDeleteBookmarks: boolean },
): Record<Option, () => unknown> {
  const intl = useIntl();
  const theme = useTheme();
  const serverUrl = useServerUrl();
  const isInFront = useIsInFront();
  return {
    async edit() {
      // The editor takes the file as a prop of its own, so the record is passed on without it.
      const { file, ...record } = bookmark;
      const { channel_id: channelId, owner_id: ownerId, type } = record;
      await dismissBottomSheet();
      await openBookmarkEditor(intl, theme, { bookmark: record, canDeleteBookmarks, channelId, file, ownerId, type });
    },
    copy: () => copyLink(serverUrl, bookmark),
    share: () => (bookmark.type === 'link' ? shareBookmark(bookmark) : shareFile(bookmark)),
    delete: () =>
      confirmDeletion(intl, bookmark.display_name, async () => {
        // The user may have left the sheet while the server was answering, so isInFront is asked
        // only after the deletion. Closing without that check could hit whatever is in front by
        // then. After a failure the sheet stays open.
        if ((await deleteOrAlert(intl, serverUrl, bookmark)) && isInFront()) await dismissBottomSheet();
      }),
  };
}
