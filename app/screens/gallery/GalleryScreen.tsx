import { useCallback, useEffect, useState } from 'react';
import { BackHandler, StyleSheet, View } from 'react-native';
import { FloatingCallContainer } from '@/calls/views';
import type { GalleryItem } from '@/components/gallery/gallery_item';
import { useWindowDimensions } from '@/hooks/device';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { dismissOverlay } from '@/navigation/navigation';
import { CaptionsEnabledContext, hasCaptions } from './captions';
import { Footer } from './footer/Footer';
import { Gallery } from './Gallery';
import type { GalleryPageProps } from './gallery_props';
import { Header } from './Header';
import { DocumentRenderer } from './pages/DocumentRenderer';
import { VideoRenderer } from './pages/VideoRenderer';
import { useCaptionedItems } from './use_captioned_items';
import { useGalleryControls } from './use_gallery_controls';

interface Props {
  componentId: string;
  galleryIdentifier: string;
  hideActions: boolean;
  initialIndex: number;
  items: readonly GalleryItem[];
}

/** Pictures, videos and documents on the whole screen, one at a time. */
export function GalleryScreen({ componentId, galleryIdentifier, hideActions, initialIndex, ...props }: Props) {
  const [index, setIndex] = useState(initialIndex);
  const items = useCaptionedItems(props.items, index);
  const { isClosing, close } = useClosing();
  const { headerStyles, footerStyles, callStyles, setControlsHidden } = useGalleryControls(isClosing);
  const dismiss = useCallback(() => void dismissOverlay(componentId), [componentId]);
  const [captions, setCaptions] = useState(() => items.map(() => true));
  const item = items[index];
  return (
    <View nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)} style={styles.screen}>
      <Header index={index} total={items.length} style={headerStyles} onClose={close} />
      <View style={callStyles}>
        <FloatingCallContainer />
      </View>
      <CaptionsEnabledContext value={captions}>
        <Gallery
          galleryIdentifier={galleryIdentifier}
          items={items}
          initialIndex={initialIndex}
          index={index}
          targetDimensions={useWindowDimensions()}
          isClosing={isClosing}
          renderPage={(page) => renderPage(page, { hideActions })}
          onIndexChange={setIndex}
          onShouldHideControls={setControlsHidden}
          onClose={close}
          onHide={dismiss}
        />
      </CaptionsEnabledContext>
      {item && (
        <Footer
          item={item}
          hideActions={hideActions}
          style={footerStyles}
          hasCaptions={hasCaptions(item.postProps)}
          captionEnabled={Boolean(captions[index])}
          onCaptionsPress={() => setCaptions(captions.with(index, !captions[index]))}
        />
      )}
    </View>
  );
}

const renderPage = (page: GalleryPageProps, actions: { hideActions: boolean }) =>
  page.item.type === 'video' ? <VideoRenderer {...page} /> : <DocumentRenderer {...page} {...actions} />;

/** The back button closes the gallery too, without the screens below reacting to it. */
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
