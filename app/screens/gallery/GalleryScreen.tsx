import { useCallback, useEffect, useState } from 'react';
import { BackHandler, StyleSheet, View } from 'react-native';
import type { GalleryItem } from '@/components/gallery/gallery_item';
import { useWindowDimensions } from '@/hooks/device';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { dismissOverlay } from '@/navigation/navigation';
import { Gallery } from './Gallery';
import { Header } from './Header';
import { useGalleryControls } from './use_gallery_controls';

interface Props {
  componentId: string;
  galleryIdentifier: string;
  hideActions: boolean;
  initialIndex: number;
  items: readonly GalleryItem[];
}

/** Pictures, videos and documents on the whole screen, one at a time. */
export function GalleryScreen({ componentId, galleryIdentifier, initialIndex, items }: Props) {
  const [index, setIndex] = useState(initialIndex);
  const { isClosing, close } = useClosing();
  const { headerStyles, setControlsHidden } = useGalleryControls(isClosing);
  const dismiss = useCallback(() => void dismissOverlay(componentId), [componentId]);
  return (
    <View nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)} style={styles.screen}>
      <Header index={index} total={items.length} style={headerStyles} onClose={close} />
      <Gallery
        galleryIdentifier={galleryIdentifier}
        items={items}
        initialIndex={initialIndex}
        index={index}
        targetDimensions={useWindowDimensions()}
        isClosing={isClosing}
        renderPage={() => null}
        onIndexChange={setIndex}
        onShouldHideControls={setControlsHidden}
        onClose={close}
        onHide={dismiss}
      />
    </View>
  );
}

/** The back button closes it too, and the screen below hears nothing of that. */
function useClosing() {
  const [isClosing, setClosing] = useState(false);
  useEffect(() => {
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => {
      setClosing(true);
      return true;
    });
    return () => subscription.remove();
  }, []);
  return { isClosing, close: () => setClosing(true) };
}

const styles = StyleSheet.create({ screen: { flex: 1, overflow: 'hidden' } });
