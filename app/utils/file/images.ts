/** The sizes in which pictures in messages are drawn. */
import { getWindowDimensions } from '@platform/device/window_dimensions';
import {
  IMAGE_MAX_HEIGHT,
  IMAGE_MIN_DIMENSION,
  MAX_GIF_SIZE,
  VIEWPORT_IMAGE_ATTACHMENT_OFFSET,
  VIEWPORT_IMAGE_OFFSET,
  VIEWPORT_IMAGE_REPLY_OFFSET,
} from '@/constants/image';
import { TABLET_SIDEBAR_WIDTH } from '@/constants/view';
import type { PostImageMetadata } from '@/types/post';
import { ensureString, fieldsOf, secureGetFromRecord } from '@/utils/values';

export interface Size {
  width: number;
  height: number;
}

/** Scales a picture to fit a width and, if one is given, a height. For a picture of unknown size both sides are 0. */
export function calculateDimensions(
  height: number | undefined,
  width: number | undefined,
  { viewPortWidth, viewPortHeight = 0 }: { viewPortWidth: number; viewPortHeight?: number },
): Size {
  if (!height || !width) return { height: 0, width: 0 };
  const withWidth = (drawn: number) => ({ height: (drawn * height) / width, width: drawn });
  const withHeight = (drawn: number) => ({ height: drawn, width: (drawn * width) / height });

  const fitted = withWidth(width >= viewPortWidth ? viewPortWidth : Math.max(width, IMAGE_MIN_DIMENSION));
  const tallest = viewPortHeight || IMAGE_MAX_HEIGHT;
  if (fitted.height > tallest && tallest <= IMAGE_MAX_HEIGHT) return withHeight(tallest);
  const heightened = withHeight(IMAGE_MIN_DIMENSION);
  if (fitted.height < IMAGE_MIN_DIMENSION && heightened.width <= viewPortWidth) return heightened;
  return fitted.height > tallest ? withHeight(tallest) : fitted;
}

interface GetViewPortWidthOptions {
  isReplyPost: boolean;
  besideSidebar?: boolean;
  inAttachment?: boolean;
}

/** The width that a post has for a picture. It stays the same when the device is turned. */
export function getViewPortWidth({
  isReplyPost,
  besideSidebar = false,
  inAttachment = false,
}: GetViewPortWidthOptions) {
  const { width, height } = getWindowDimensions();
  return (
    Math.min(width, height) -
    VIEWPORT_IMAGE_OFFSET -
    (besideSidebar ? TABLET_SIDEBAR_WIDTH : 0) -
    (isReplyPost ? VIEWPORT_IMAGE_REPLY_OFFSET : 0) -
    (inAttachment ? VIEWPORT_IMAGE_ATTACHMENT_OFFSET : 0)
  );
}

export const isGifTooLarge = (image?: PostImageMetadata) =>
  image?.format === 'gif' && image.width * image.height * (image.frame_count || 1) > MAX_GIF_SIZE;

interface GetMarkdownImageSizeOptions {
  isReplyPost: boolean;
  isTablet: boolean;
  sourceSize?: Partial<Size>;
  image?: Partial<Size>;
  layoutWidth?: number;
  layoutHeight?: number;
}

/** A picture's size before it is scaled: from the text, else from the post's metadata, else that of its place. */
export function getMarkdownImageSize({
  isReplyPost,
  isTablet,
  sourceSize,
  image,
  layoutWidth,
  layoutHeight,
}: GetMarkdownImageSizeOptions): Size {
  const known = image?.width && image.height ? { width: image.width, height: image.height } : undefined;
  const shape = known ?? { width: 1, height: 1 };
  const { width, height } = sourceSize ?? {};
  if (width) return { width, height: height || (width * shape.height) / shape.width };
  if (height) return { width: (height * shape.width) / shape.height, height };
  if (known) return known;
  const room = layoutWidth || getViewPortWidth({ isReplyPost, besideSidebar: isTablet });
  return { width: room, height: layoutHeight || room };
}

/** The entry for an address in `images` from a post's metadata, which isn't checked before. */
export const getImageMetadata = (images: unknown, address: string) =>
  readImageMetadata(secureGetFromRecord(fieldsOf(images), address));

export const getFirstImageMetadata = (images: unknown) => readImageMetadata(Object.values(fieldsOf(images))[0]);

/** Reads an entry of a post's `images`. A width or height that is missing or wrong becomes 0. */
export function readImageMetadata(entry: unknown): PostImageMetadata | undefined {
  if (typeof entry !== 'object' || entry === null) return undefined;
  const { width, height, format, frame_count } = fieldsOf(entry);
  return { width: count(width), height: count(height), format: ensureString(format), frame_count: count(frame_count) };
}

const count = (value: unknown) => (typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : 0);
