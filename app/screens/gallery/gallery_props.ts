import type { StyleProp, ViewStyle } from 'react-native';
import type { GalleryItem } from '@/components/gallery/gallery_item';

/** What the page of a video or a document gets. It is centred in a box of the given size, which is the window's. */
export interface GalleryPageProps {
  item: GalleryItem;
  index: number;
  /** Of the page that the gallery opened on. */
  initialIndex: number;
  width: number;
  height: number;
  /** Whether it is the page on show. Its neighbours are drawn too. */
  isPageActive: boolean;
  onShouldHideControls: (hidden: boolean) => void;
}

export interface GalleryFooterProps {
  /** The one on show. */
  item: GalleryItem;
  hideActions: boolean;
  /** For the outermost `View`: puts it at the lower edge, and slides it away while the controls are hidden. */
  style: StyleProp<ViewStyle>;
  hasCaptions: boolean;
  captionEnabled: boolean;
  onCaptionsPress: () => void;
}
