import { type CSSProperties, type ReactNode, type SyntheticEvent, useState } from 'react';
import { buildFilePreviewUrl, buildFileUrl } from '@/actions/remote/file';
import { FileIcon } from '@/components/file/FileIcon';
import { type GalleryItem, isOnServer } from '@/components/gallery/gallery_item';
import { AnotherTry } from '@/components/picture/AnotherTry';
import { useServerUrl } from '@/hooks/server_context';
import type { Size } from '@/utils/file/images';
import { pictureAddress } from '@/utils/file/picture_address';
import { getFittedSize, isSvg } from './fitted_size';
import { type ImagePageProps, ImageTransformer } from './ImageTransformer';

interface Props extends ImagePageProps {
  /** The address of a small picture that the browser has loaded already. It is shown until the large one is ready. */
  placeholder?: string;
  /** Is shown until then if there is no such picture. */
  notice?: ReactNode;
  /** Called with the picture's size in pixels. */
  onLoad: (size: Size) => void;
}

/** The page of a picture. If it can't be loaded, it is tried again when the server is connected again. */
export function ImageRenderer({ placeholder, notice, onLoad, ...page }: Props) {
  const { item, width, height } = page;
  const [failures, setFailures] = useState(0);
  const [isLoaded, setLoaded] = useState(false);
  const uri = sourcesOf(useServerUrl(), item)[failures];
  const anotherTry = !uri && <AnotherTry onReconnection={() => setFailures(0)} />;
  const show = async ({ currentTarget: image }: SyntheticEvent<HTMLImageElement>) => {
    await image.decode().catch(() => {}); // it rejects very large pictures, which the browser can still draw
    onLoad({ width: image.naturalWidth, height: image.naturalHeight });
    setLoaded(true);
  };
  const style = isSvg(item) ? drawing : picture;
  const image = uri && (
    <img
      src={pictureAddress(uri)}
      alt={item.name}
      decoding="sync"
      onLoad={show}
      onError={() => setFailures(failures + 1)}
      style={{ ...style, opacity: isLoaded ? 1 : 0 }}
    />
  );
  if (!placeholder && !isLoaded && (notice || !uri)) {
    return (
      <>
        {notice ?? <FileIcon failed backgroundColor="transparent" iconSize={120} />}
        {image || anotherTry}
      </>
    );
  }
  return (
    <ImageTransformer {...page} fitted={getFittedSize(item, { width, height })} isLoaded={isLoaded}>
      {placeholder && !isLoaded && <img src={placeholder} alt="" decoding="sync" style={style} />}
      {image || anotherTry}
    </ImageTransformer>
  );
}

/**
 * The addresses to try in turn. For some pictures the server has no preview, so the file itself comes next. A copy on
 * the device may be one that the browser can't draw, while it can draw the server's preview.
 */
function sourcesOf(serverUrl: string, { id, uri, type }: GalleryItem) {
  if (uri.endsWith(`/files/${id}/preview`)) return [uri, uri.slice(0, -'/preview'.length)];
  const hasPreview = type === 'image' && isOnServer({ id }) && !/^https?:/i.test(uri);
  return hasPreview ? [uri, buildFilePreviewUrl(serverUrl, id), buildFileUrl(serverUrl, id)] : [uri];
}

// Without pointer events, a long press can't open the browser's menu and save a picture that is protected.
const picture: CSSProperties = {
  height: '100%',
  objectFit: 'contain',
  pointerEvents: 'none',
  position: 'absolute',
  width: '100%',
};
const drawing: CSSProperties = { ...picture, backgroundColor: '#FFF', borderRadius: 8 };
