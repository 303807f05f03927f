import { GalleryPicture } from '@/components/picture/GalleryPicture';
import { calculateDimensions, getImageMetadata } from '@/utils/file/images';
import { BrokenGlyph } from './BrokenGlyph';
import { type PictureInText, useMarkdownPicture } from './use_markdown_picture';

const SIDE = 100;

/** An image in a table's cell. It takes no space if the server doesn't know its size. */
export function MarkTableImage(props: PictureInText) {
  const image = getImageMetadata(props.imagesMetadata, props.source);
  const { width = 0, height = 0 } = image ?? {};
  const { isBroken, tryAgain, picture } = useMarkdownPicture(props, image, { width, height });
  if (isBroken) return <BrokenGlyph label={props.alt} onReconnection={tryAgain} />;
  return (
    <GalleryPicture
      {...picture}
      size={calculateDimensions(height, width, { viewPortWidth: SIDE, viewPortHeight: SIDE })}
    />
  );
}
