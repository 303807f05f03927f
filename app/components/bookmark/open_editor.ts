/*
 * Opens the modal in which a bookmark is added or edited. Whether `bookmark` is set decides both
 * the title and the id of the close button, so a caller that edits must pass it. The result of
 * showModal is returned, so callers can wait for it.
 */
import type { IntlShape } from 'react-intl';
import { Screens } from '@/constants';
import type { Theme } from '@/constants/preferences';
import { t } from '@/i18n/messages';
import { showModal } from '@/navigation/navigation';
import { closeButton } from '@/navigation/navigation_options';
import type { ApiChannelBookmark } from '@/types/bookmark';
import type { ApiFileInfo } from '@/types/file';

export interface BookmarkEditorProps {
  channelId: string;
  ownerId: string;
  type: ApiChannelBookmark['type'];
  /** Undefined for a new bookmark. */
  bookmark?: ApiChannelBookmark;
  /** The bookmark's file. */
  file?: ApiFileInfo;
  canDeleteBookmarks?: boolean;
}

const ADD = { id: t('screens.channel_bookmark_add'), defaultMessage: 'Add a bookmark' };
const EDIT = { id: t('screens.channel_bookmark_edit'), defaultMessage: 'Edit bookmark' };

export function openBookmarkEditor({ formatMessage }: IntlShape, theme: Theme, props: BookmarkEditorProps) {
  // The same id must go to the button in the top bar and to the screen's props, since it is what
  // ties a press on that button to this screen.
  const closeButtonId = props.bookmark ? 'close-channel_bookmark_edit' : 'close-channel-bookmark-add';
  return showModal(Screens.CHANNEL_BOOKMARK, formatMessage(props.bookmark ? EDIT : ADD), {
    passProps: { ...props, closeButtonId },
    options: { topBar: { leftButtons: [closeButton(closeButtonId, theme.sidebarHeaderTextColor)] } },
  });
}
