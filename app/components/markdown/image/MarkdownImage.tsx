import { Platform } from '@platform/react_native/platform';
import { useIntl } from 'react-intl';
import { Pressable, type StyleProp, StyleSheet, Text, type TextStyle } from 'react-native';
import { useCopySheet } from '@/components/markdown/use_copy_sheet';
import { GalleryPicture } from '@/components/picture/GalleryPicture';
import { usePictureRoom } from '@/components/picture/use_picture_room';
import { useIsTablet } from '@/hooks/device';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import {
  calculateDimensions,
  getFirstImageMetadata,
  getImageMetadata,
  getMarkdownImageSize,
  type Size,
} from '@/utils/file/images';
import { openLinkOrAlert } from '@/utils/url/open_link';
import { isValidUrl, normalizeProtocol } from '@/utils/url/url';
import { BrokenGlyph } from './BrokenGlyph';
import { type PictureInText, useMarkdownPicture } from './use_markdown_picture';

const ANDROID_MAX_SIDE = 4096;

interface Props extends PictureInText {
  /** The size that is written in the text. */
  sourceSize?: Partial<Size>;
  /** The address of the link that contains the image. */
  linkDestination?: string;
  isReplyPost?: boolean;
  layoutWidth?: number;
  layoutHeight?: number;
  errorTextStyle?: StyleProp<TextStyle>;
}

/** An image in a text. A press opens the gallery or the image's link, and a long press offers to copy the address. */
export function MarkdownImage(props: Props) {
  const { source, imagesMetadata, linkDestination, isReplyPost = false, layoutWidth, layoutHeight } = props;
  const intl = useIntl();
  const image = getImageMetadata(imagesMetadata, source) ?? getFirstImageMetadata(imagesMetadata);
  const base = getMarkdownImageSize({
    isReplyPost,
    isTablet: useIsTablet(),
    sourceSize: props.sourceSize,
    image,
    layoutWidth,
    layoutHeight,
  });
  const size = calculateDimensions(base.height, base.width, {
    viewPortWidth: usePictureRoom(layoutWidth, { isReplyPost }),
  });
  const { isBroken, tryAgain, picture } = useMarkdownPicture(props, image, base);
  const address = linkDestination || (isBroken ? picture.item.uri : '');
  const openLink = usePreventDoubleTap(() => openLinkOrAlert(intl, normalizeProtocol(address)));
  const showCopySheet = useCopySheet();
  const offerCopy = () =>
    showCopySheet({ closeButtonId: 'close-mardown-image', what: 'url', text: linkDestination || source });

  if (isBroken) {
    const glyph = <BrokenGlyph label={props.alt} onReconnection={tryAgain} />;
    if (props.disabled || !isValidUrl(address)) return glyph;
    return (
      <Pressable role="link" aria-label={props.alt || address} onPress={openLink} onLongPress={offerCopy}>
        {glyph}
      </Pressable>
    );
  }
  if (Platform.OS === 'android' && Math.max(size.width, size.height) > ANDROID_MAX_SIDE) {
    const limits = { maxWidth: ANDROID_MAX_SIDE, maxHeight: ANDROID_MAX_SIDE };
    return <Text style={props.errorTextStyle}>{`${intl.formatMessage(TOO_LARGE, limits)} `}</Text>;
  }
  if (linkDestination && !props.disabled) {
    return (
      <Pressable role="link" onPress={openLink} onLongPress={offerCopy} style={styles.picture}>
        <GalleryPicture {...picture} size={size} disabled />
      </Pressable>
    );
  }
  if (picture.item.extension === 'svg') {
    return <GalleryPicture {...picture} size={size} style={[styles.picture, styles.drawing]} disabled />;
  }
  return <GalleryPicture {...picture} size={size} style={styles.picture} onLongPress={offerCopy} />;
}

const TOO_LARGE = {
  id: t('mobile.markdown.image.too_large'),
  defaultMessage: 'Image exceeds max dimensions of {maxWidth} by {maxHeight}:',
};

const styles = StyleSheet.create({
  picture: { marginVertical: 3, maxWidth: '100%', verticalAlign: 'bottom' },
  drawing: { borderRadius: 8, overflow: 'hidden' },
});
