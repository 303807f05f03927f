import { type CSSProperties, type SyntheticEvent, useState } from 'react';
import { FileIcon } from '@/components/file/FileIcon';
import type { GalleryItem } from '@/components/gallery/gallery_item';
import type { Size } from '@/utils/file/images';
import { pictureAddress } from '@/utils/file/picture_address';
import { getFittedSize, isSvg } from './fitted_size';
import { type ImagePageProps, ImageTransformer } from './ImageTransformer';

interface Props extends ImagePageProps {
  /** The address of a small picture that the browser has at hand. It stands in until the large one is decoded. */
  placeholder?: string;
  /** Told the size of the picture in pixels. */
  onLoad: (size: Size) => void;
}

/** The page of a picture. */
export function ImageRenderer({ placeholder, onLoad, ...page }: Props) {
  const { item, width, height } = page;
  const [failures, setFailures] = useState(0);
  const [isLoaded, setLoaded] = useState(false);
  const uri = sourcesOf(item)[failures];
  if (!uri && !placeholder) return <FileIcon failed backgroundColor="transparent" iconSize={120} />;

  const show = async ({ currentTarget: image }: SyntheticEvent<HTMLImageElement>) => {
    await image.decode().catch(() => {}); // a very large picture is refused here, and drawn all the same
    onLoad({ width: image.naturalWidth, height: image.naturalHeight });
    setLoaded(true);
  };
  const style = isSvg(item) ? drawing : picture;
  return (
    <ImageTransformer {...page} fitted={getFittedSize(item, { width, height })} isLoaded={isLoaded}>
      {placeholder && !isLoaded && <img src={placeholder} alt="" decoding="sync" style={style} />}
      {uri && (
        <img
          src={pictureAddress(uri)}
          alt={item.name}
          decoding="sync"
          onLoad={show}
          onError={() => setFailures(failures + 1)}
          style={{ ...style, opacity: isLoaded ? 1 : 0 }}
        />
      )}
    </ImageTransformer>
  );
}

/** To be tried in turn: the server has no preview of some pictures, and then the file itself is shown. */
const sourcesOf = ({ id, uri }: GalleryItem) =>
  uri.endsWith(`/files/${id}/preview`) ? [uri, uri.slice(0, -'/preview'.length)] : [uri];

// Untouchable, or a long press brings up the browser's menu, which saves what the server may forbid to save.
const picture: CSSProperties = {
  height: '100%',
  objectFit: 'contain',
  pointerEvents: 'none',
  position: 'absolute',
  width: '100%',
};
const drawing: CSSProperties = { ...picture, backgroundColor: '#FFF', borderRadius: 8 };
