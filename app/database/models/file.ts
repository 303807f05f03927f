import { VL_TABLES } from '@/constants/database';
import { type Associations, belongsTo, hasMany } from '@/database/objects/model';
import { modelOf } from '@/database/objects/model_of';
import { FileSchema } from '@/database/schema/server';
import type { ApiFileInfo } from '@/types/file';
import type { PostModel } from './post';

const { CHANNEL_BOOKMARK, POST } = VL_TABLES.SERVER;

export class FileModel extends modelOf(FileSchema, {
  extension: 'extension',
  height: 'height',
  imageThumbnail: 'image_thumbnail',
  /** Where the downloaded copy is on this device. */
  localPath: 'local_path',
  mimeType: 'mime_type',
  name: 'name',
  /** "" for a bookmark's file. */
  postId: 'post_id',
  size: 'size',
  width: 'width',
}) {
  static override associations: Associations = {
    [CHANNEL_BOOKMARK]: hasMany('file_id'),
    [POST]: belongsTo('post_id'),
  };

  get post() {
    return this.relation<PostModel>(POST, 'post_id');
  }

  /** `userId` is the author of the post or the owner of the bookmark. A file's row doesn't hold it. */
  toFileInfo(userId: string): ApiFileInfo {
    return {
      id: this.id,
      user_id: userId,
      post_id: this.postId,
      name: this.name,
      extension: this.extension,
      size: this.size,
      mime_type: this.mimeType,
      width: this.width,
      height: this.height,
      has_preview_image: this.imageThumbnail !== '',
      mini_preview: this.imageThumbnail,
      localPath: this.localPath,
    };
  }
}
