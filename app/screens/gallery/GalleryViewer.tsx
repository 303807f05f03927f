import { type ReactNode, useRef } from 'react';
import { type GalleryItem, isOnServer } from '@/components/gallery/gallery_item';
import { isForeignPicture } from '@/utils/file/file';
import type { Size } from '@/utils/file/images';
import { isPicture } from './image/fitted_size';
import { ImageRenderer } from './image/ImageRenderer';
import type { SwipeOut } from './lightbox/swipe_out';
import { type PageProps, Pager } from './pager/Pager';

interface Props extends Size {
  items: readonly GalleryItem[];
  initialIndex: number;
  isClosing: boolean;
  swipeOut: SwipeOut;
  placeholderOf: (index: number) => string | undefined;
  /** Draws the page of an item that isn't a picture, or one that can't be drawn. */
  renderPage: (props: PageProps) => ReactNode;
  onImageLoad: (index: number, size: Size) => void;
  onIndexChange: (index: number) => void;
  onShouldHideControls: (hidden: boolean) => void;
}

/** The pager with the items. Gestures on a picture show or hide the header and footer. */
export function GalleryViewer(props: Props) {
  const { items, isClosing, swipeOut, placeholderOf, renderPage, onImageLoad, onShouldHideControls, ...pager } = props;
  const controlsHidden = useRef(false);
  const hideControls = (hidden: boolean) => {
    controlsHidden.current = hidden;
    onShouldHideControls(hidden);
  };
  const renderImage = (page: PageProps) => (
    <ImageRenderer
      {...page}
      isClosing={isClosing}
      placeholder={placeholderOf(page.index)}
      notice={isOnServer(page.item) && isForeignPicture(page.item) ? renderPage(page) : undefined}
      onLoad={(size) => onImageLoad(page.index, size)}
      onTap={() => hideControls(!controlsHidden.current)}
      onDoubleTap={(isScaled) => hideControls(!isScaled)}
      onInteraction={() => hideControls(true)}
    />
  );
  return (
    <Pager
      {...pager}
      pages={items}
      onEnabledGesture={swipeOut.onGesture}
      shouldHandleGestureEvent={swipeOut.shouldHandleEvent}
      renderPage={(page) => (isPicture(page.item) ? renderImage(page) : renderPage(page))}
    />
  );
}
