import type { ApiFileInfo } from '@/types/file';
import { isImage, isVideo } from '@/utils/file/file';
import { generateId } from '@/utils/identifier';

/** A page of the gallery. */
export interface GalleryItem {
  /** The file's id on the server, or else an id that begins with "uid-". */
  id: string;
  name: string;
  type: 'image' | 'video' | 'file' | 'avatar';
  /** The path of the copy on the device, or else the web address, or "" if there is neither. */
  uri: string;
  /** The picture to show before a video plays. */
  posterUri?: string;
  width?: number;
  height?: number;
  extension?: string;
  mime_type?: string;
  has_preview_image?: boolean;
  size?: number;
  authorId?: string;
  /** The channel of a file whose post may not be stored. */
  channelId?: string;
  postId?: string;
  postProps?: Record<string, unknown>;
  /** For a profile picture, when it was changed. Otherwise 0. */
  lastPictureUpdate: number;
}

export function fileToGalleryItem(
  file: Omit<ApiFileInfo, 'size'> & Pick<GalleryItem, 'size' | 'postProps'>,
  {
    authorId,
    postProps = file.postProps,
    lastPictureUpdate = 0,
  }: Partial<Pick<GalleryItem, 'authorId' | 'lastPictureUpdate' | 'postProps'>> = {},
): GalleryItem {
  const { name, extension, mime_type, has_preview_image, size, width, height } = file;
  const type = isVideo(file) ? 'video' : isImage(file) ? 'image' : 'file';
  return {
    ...{ name, extension, mime_type, has_preview_image, size, width, height },
    ...{ type, authorId, postProps, lastPictureUpdate },
    id: file.id || generateId('uid'),
    uri: file.localPath || file.uri || '',
    posterUri: (type === 'video' && file.mini_preview) || undefined,
    channelId: file.channel_id,
    postId: file.post_id,
  };
}

/** Whether the item's id names something on the server. */
export const isOnServer = ({ id }: Pick<GalleryItem, 'id'>) => Boolean(id) && !id.startsWith('uid-');

/** Converts an item for functions that need an `ApiFileInfo`. Size and times are 0. */
export function galleryItemToFileInfo(item: GalleryItem): ApiFileInfo {
  const { id, name, width, height, mime_type, extension = '', postId, authorId } = item;
  return {
    ...{ id, name, width, height, mime_type, extension, post_id: postId, user_id: authorId },
    ...{ create_at: 0, delete_at: 0, update_at: 0, size: 0, has_preview_image: false },
  };
}
