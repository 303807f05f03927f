import type { StyleProp, ViewStyle } from 'react-native';
import type { GalleryItem } from '@/components/gallery/gallery_item';

/** The properties of a page with a video or a document. The page is centred in a box of the window's size. */
export interface GalleryPageProps {
  item: GalleryItem;
  index: number;
  /** The index of the item with which the gallery was opened. */
  initialIndex: number;
  width: number;
  height: number;
  /** Whether this page is on show. The pages beside it are drawn too. */
  isPageActive: boolean;
  onShouldHideControls: (hidden: boolean) => void;
}

export interface GalleryFooterProps {
  /** The item on show. */
  item: GalleryItem;
  hideActions: boolean;
  /** For the outermost `View`: puts the footer at the lower edge, and moves it away while the controls are hidden. */
  style: StyleProp<ViewStyle>;
  hasCaptions: boolean;
  captionEnabled: boolean;
  onCaptionsPress: () => void;
}
