import { type ReactNode, useState } from 'react';
import type { GalleryItem } from '@/components/gallery/gallery_item';
import { useGallery } from '@/components/gallery/use_gallery_item';
import type { Size } from '@/utils/file/images';
import { GalleryViewer } from './GalleryViewer';
import type { GalleryPageProps } from './gallery_props';
import { getFittedSize, hasSize, isPicture } from './image/fitted_size';
import { Lightbox } from './lightbox/Lightbox';
import { createSwipeOut } from './lightbox/swipe_out';
import { getThumbnailPicture } from './lightbox/thumbnail';
import { useFreezeOtherScreens } from './use_freeze_other_screens';

/** A swipe up or down that has moved farther than this uncovers the screen below and hides the header and footer. */
const SWIPE_SHOWS_FROM = 8;

interface Props {
  galleryIdentifier: string;
  items: readonly GalleryItem[];
  initialIndex: number;
  /** The index of the item on show. */
  index: number;
  targetDimensions: Size;
  isClosing: boolean;
  /** Draws the page of a video or a document. */
  renderPage: (props: GalleryPageProps) => ReactNode;
  onIndexChange: (index: number) => void;
  onShouldHideControls: (hidden: boolean) => void;
  /** Called when the user swipes the item away. */
  onClose: () => void;
  /** Called when the closing animation is over. */
  onHide: () => void;
}

/** Shows the items as pages. They grow out of the current item's thumbnail, and shrink back to it on closing. */
export function Gallery(props: Props) {
  const { initialIndex, index, targetDimensions, isClosing, renderPage, onShouldHideControls } = props;
  const gallery = useGallery(props.galleryIdentifier);
  const pictureOf = (at: number) => getThumbnailPicture(gallery.resolveItem(at));
  const [loadedSizes, setLoadedSizes] = useState<Record<number, Size>>({});
  const items = props.items.map((item, at) => withSize(item, () => loadedSizes[at] ?? pictureOf(at)));

  const [isSwiping, setSwiping] = useState(false);
  useFreezeOtherScreens(!isSwiping && !isClosing);
  const [swipeOut] = useState(() =>
    createSwipeOut({
      onSwipeActive: (translateY) => {
        if (Math.abs(translateY) <= SWIPE_SHOWS_FROM) return;
        setSwiping(true);
        onShouldHideControls(true);
      },
      onSwipeFailure: () => {
        setSwiping(false);
        onShouldHideControls(false);
      },
      onSwipeSuccess: props.onClose,
    }),
  );

  const item = items[index];
  const picture = pictureOf(index);
  return (
    <Lightbox
      page={targetDimensions}
      target={item ? getFittedSize(item, targetDimensions) : targetDimensions}
      thumbnail={picture && gallery.resolveItem(index)}
      poster={item && !isPicture(item) ? picture?.address : undefined}
      translateY={swipeOut.translateY}
      isClosing={isClosing}
      onAnimationFinished={props.onHide}
    >
      <GalleryViewer
        width={targetDimensions.width}
        height={targetDimensions.height}
        items={items}
        initialIndex={initialIndex}
        isClosing={isClosing}
        swipeOut={swipeOut}
        placeholderOf={(at) => pictureOf(at)?.address}
        renderPage={(page) =>
          renderPage({ ...page, item: props.items[page.index] ?? page.item, initialIndex, onShouldHideControls })
        }
        onImageLoad={(at, size) => setLoadedSizes((sizes) => ({ ...sizes, [at]: size }))}
        onIndexChange={props.onIndexChange}
        onShouldHideControls={onShouldHideControls}
      />
    </Lightbox>
  );
}

/** Gives an item of unknown size the size of the picture in its thumbnail. */
function withSize(item: GalleryItem, getSeenSize: () => Size | undefined): GalleryItem {
  const seen = hasSize(item) ? undefined : getSeenSize();
  return seen ? { ...item, width: seen.width, height: seen.height } : item;
}
