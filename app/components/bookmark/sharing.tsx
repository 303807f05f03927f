// The options that copy or share a bookmark. Call them directly in the press handler: browsers allow clipboard and
// share sheet only shortly after a press.
import { publicLinkOf } from '@/components/file/CopyPublicLink';
import { DownloadWithAction } from '@/components/file/DownloadWithAction';
import { fileToGalleryItem } from '@/components/gallery/gallery_item';
import { Screens } from '@/constants';
import { SNACK_BAR_TYPE } from '@/constants/snack_bar';
import { copyText, shareLink } from '@/navigation/copy_text';
import { dismissBottomSheet, dismissOverlay, showOverlay } from '@/navigation/navigation';
import type { ApiChannelBookmark } from '@/types/bookmark';

export function copyLink(serverUrl: string, { type, link_url, file_id }: ApiChannelBookmark) {
  const link = (type === 'link' && link_url) || publicLinkOf(serverUrl, file_id);
  return copyText(link, { barType: SNACK_BAR_TYPE.LINK_COPIED, sheet: Screens.BOTTOM_SHEET });
}

export const shareBookmark = ({ display_name, link_url = '' }: ApiChannelBookmark) =>
  shareLink({ title: display_name, message: display_name, url: link_url }, Screens.BOTTOM_SHEET);

/** Downloads and shares the file. The toast with the progress is above all screens, so the user can go on meanwhile. */
export async function shareFile({ id, file }: ApiChannelBookmark) {
  await dismissBottomSheet();
  if (!file) return;
  const item = fileToGalleryItem(file, { authorId: file.user_id });
  const toast = (
    <DownloadWithAction action="sharing" item={item} galleryView={false} setAction={() => dismissOverlay(id)} />
  );
  await showOverlay(Screens.GENERIC_OVERLAY, { passProps: { children: toast }, id });
}
