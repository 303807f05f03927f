import { useState } from 'react';
import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { GalleryInit } from '@/components/gallery/GalleryInit';
import type { GalleryItem } from '@/components/gallery/gallery_item';
import { openGalleryAtIndex } from '@/components/gallery/open_gallery';
import { useGalleryItem } from '@/components/gallery/use_gallery_item';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import type { Size } from '@/utils/file/images';
import { generateId } from '@/utils/identifier';
import { ProgressiveImage } from './ProgressiveImage';

interface Props {
  galleryIdentifier: string;
  /** The gallery's page. The picture is loaded from its `uri`. */
  item: Omit<GalleryItem, 'type' | 'lastPictureUpdate'>;
  /** The size of the picture, which shrinks if there is less space. */
  size: Size;
  /** The name for screen readers. By default it is the item's name. */
  label?: string;
  /** Whether presses go to the parent. */
  disabled?: boolean;
  style?: StyleProp<ViewStyle>;
  onError?: () => void;
  onLongPress?: () => void;
}

/** A picture in a post that has its own gallery. It has its final height before it is loaded. */
export function GalleryPicture({ galleryIdentifier, item, size, label, disabled, style, onError, onLongPress }: Props) {
  const { ref, onGestureEvent } = useGalleryItem(galleryIdentifier, 0, (identifier, index) =>
    openGalleryAtIndex(identifier, index, { items: [{ ...item, type: 'image', lastPictureUpdate: 0 }] }),
  );
  const onPress = usePreventDoubleTap(onGestureEvent);
  if (!size.width || !size.height) return null;
  const name = label || item.name;
  const box = [pictureBox(size), style];
  const picture = (
    <ProgressiveImage id={item.id} imageUri={item.uri} forwardRef={ref} onError={onError} style={styles.picture} />
  );
  return (
    <GalleryInit galleryIdentifier={galleryIdentifier}>
      {disabled ? (
        <View role="img" aria-label={name} style={box}>
          {picture}
        </View>
      ) : (
        <Pressable role="button" aria-label={name} onPress={onPress} onLongPress={onLongPress} style={box}>
          {picture}
        </Pressable>
      )}
    </GalleryInit>
  );
}

/** Returns an id for a picture that isn't a file on the server. It doesn't change while the component is mounted. */
export const usePictureId = () => useState(() => generateId('uid'))[0];

/** Returns the style for a picture of this size. It shrinks proportionally if there is less space. */
export const pictureBox = ({ width, height }: Size): ViewStyle => ({
  aspectRatio: width / height,
  maxWidth: '100%',
  width,
});

const styles = StyleSheet.create({ picture: { borderRadius: 3, inset: 0, position: 'absolute' } });
