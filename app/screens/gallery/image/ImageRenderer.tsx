import { type CSSProperties, type SyntheticEvent, useState } from 'react';
import { FileIcon } from '@/components/file/FileIcon';
import type { GalleryItem } from '@/components/gallery/gallery_item';
import type { Size } from '@/utils/file/images';
import { pictureAddress } from '@/utils/file/picture_address';
import { getFittedSize, isSvg } from './fitted_size';
import { type ImagePageProps, ImageTransformer } from './ImageTransformer';

interface Props extends ImagePageProps {
  /** The address of a small picture that the browser has loaded already. It is shown until the large one is ready. */
  placeholder?: string;
  /** Called with the picture's size in pixels. */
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
    await image.decode().catch(() => {}); // it rejects very large pictures, which the browser can still draw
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

/** The addresses to try in turn. For some pictures the server has no preview, so the file itself comes next. */
const sourcesOf = ({ id, uri }: GalleryItem) =>
  uri.endsWith(`/files/${id}/preview`) ? [uri, uri.slice(0, -'/preview'.length)] : [uri];

// Without pointer events, a long press can't open the browser's menu and save a picture that is protected.
const picture: CSSProperties = {
  height: '100%',
  objectFit: 'contain',
  pointerEvents: 'none',
  position: 'absolute',
  width: '100%',
};
const drawing: CSSProperties = { ...picture, backgroundColor: '#FFF', borderRadius: 8 };
