/*
 * Compares shared files with a server's limits and works out the size at which a picture is drawn.
 * `findBrokenLimit` gives one text for the share as a whole, while `isOverLimit` judges a single
 * file, so that it can be marked. Both treat a missing size or dimension as 0, which breaks no
 * limit.
 */
import type { SharedItem } from '@platform/media/shared_data';
import { MAX_RESOLUTION } from '@/constants/image';
import { t } from '@/i18n/messages';
import { isImage } from '@/utils/file/file';
import { getFormattedFileSize } from '@/utils/file/file_size';
import type { CatalogueText } from '@/utils/server/client_error';

/**
 * A side that is shorter than this to begin with keeps its own length.
 */
const SHORTEST_SIDE = 48;

export interface Limits {
  canUploadFiles: boolean;
  maxFileCount: number;
  /** In bytes. */
  maxFileSize: number;
}

/** The first of the server's limits that the files break. */
export function findBrokenLimit(files: readonly SharedItem[], limits: Limits): CatalogueText | undefined {
  const { canUploadFiles, maxFileCount, maxFileSize } = limits;
  if (!canUploadFiles) return texts.disabled;
  // Exactly `maxFileCount` files are allowed: with a limit of 10, the eleventh breaks it. The
  // count fills the placeholder in the text.
  if (files.length > maxFileCount) return { ...texts.count, values: { count: maxFileCount } };
  if (files.some(({ size = 0 }) => size > maxFileSize)) {
    // The wording depends on how many files are shared, not on how many are too large.
    return { ...(files.length > 1 ? texts.sizes : texts.size), values: { size: getFormattedFileSize(maxFileSize) } };
  }
  return files.some(hasTooManyPixels) ? texts.resolution : undefined;
}

/** Whether the file is marked as the one that can't be sent. */
export const isOverLimit = (file: SharedItem, maxFileSize: number) =>
  (file.size ?? 0) > maxFileSize || (isImage(toFileInfo(file)) && hasTooManyPixels(file));

/** Converts the file for icons and functions such as `isImage`. */
export const toFileInfo = ({ filename = '', type = '', width = 0, ...file }: SharedItem) => ({
  ...{ post_id: '', user_id: '', uri: file.value },
  name: filename,
  extension: file.extension ?? '',
  mime_type: type,
  size: file.size ?? 0,
  width,
  height: file.height ?? 0,
  has_preview_image: width > 0,
});

/** Fits a picture into the bounds without enlarging it. A very long one is cropped to keep `SHORTEST_SIDE`. */
export function imageDimensions(
  height: number,
  width: number,
  { maxHeight, maxWidth }: { maxHeight: number; maxWidth: number },
) {
  // Without this, a 0 would become a divisor in the next step.
  if (!height || !width) return { height: 0, width: 0 };
  const scale = Math.min(1, maxWidth / width, maxHeight / height);
  // With bounds 360 wide and 156 high, a picture of 3600 by 100 has the scale 0.1. Its width
  // becomes 360, but its height 48 instead of 10. If it were only 20 high, it would stay at 20.
  const scaled = (length: number) => Math.max(Math.round(length * scale), Math.min(length, SHORTEST_SIDE));
  return { height: scaled(height), width: scaled(width) };
}

/**
 * The product counts and not the sides, so an upright picture is judged like a lying one.
 */
const hasTooManyPixels = ({ width = 0, height = 0 }: SharedItem) => width * height > MAX_RESOLUTION;

const texts = {
  disabled: {
    id: t('share_extension.upload_disabled'),
    defaultMessage: 'File uploads are disabled for the selected server',
  },
  count: {
    id: t('share_extension.count_limit'),
    defaultMessage: 'You can only share {count, number} {count, plural, one {file} other {files}} on this server',
  },
  size: { id: t('share_extension.file_limit.single'), defaultMessage: 'File must be less than {size}' },
  sizes: { id: t('share_extension.file_limit.multiple'), defaultMessage: 'Each file must be less than {size}' },
  resolution: {
    id: t('share_extension.max_resolution'),
    defaultMessage: 'Image exceeds maximum dimensions of 7680 x 4320 px',
  },
};
