import { FadingImage } from '@platform/react_native/FadingImage';
import { type ReactNode, type Ref, useState } from 'react';
import {
  Image,
  type ImageSourcePropType,
  type StyleProp,
  StyleSheet,
  View,
  type ViewInstance,
  type ViewStyle,
} from 'react-native';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { pictureAddress } from '@/utils/file/picture_address';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  id: string;
  /** A web address, or a path on the device. */
  imageUri?: string;
  /** Is shown until the image is loaded. If it is given, the image is only loaded once `inViewPort` is true. */
  thumbnailUri?: string;
  inViewPort?: boolean;
  /** Is shown instead of image and thumbnail. */
  defaultSource?: ImageSourcePropType;
  tintDefaultSource?: boolean;
  /** Whether the image covers the box behind the children. */
  isBackgroundImage?: boolean;
  contentFit?: 'contain' | 'cover';
  /** The style of the box, which has no size of its own. */
  style?: StyleProp<ViewStyle>;
  imageStyle?: StyleProp<ViewStyle>;
  /** Receives the image's element. Either always pass it or never. */
  forwardRef?: Ref<ViewInstance>;
  onLoad?: () => void;
  onError?: () => void;
  children?: ReactNode;
}

/** An image that fades in over its thumbnail, or over a grey box. */
export function ProgressiveImage(props: Props) {
  const { id, imageUri, thumbnailUri, defaultSource, contentFit = 'contain', forwardRef, onLoad, onError } = props;
  const theme = useTheme();
  const [wasInView, setWasInView] = useState(false);
  if (props.inViewPort && !wasInView) setWasInView(true);

  const box = [getStyles(theme).box, props.style];
  const style = [StyleSheet.absoluteFill, props.imageStyle];
  if (props.isBackgroundImage && imageUri) {
    return (
      <View style={box}>
        <FadingImage source={sourceOf(imageUri)} contentFit="cover" style={style} />
        {props.children}
      </View>
    );
  }
  const picture = { nativeID: `image-${id}`, style, ...(forwardRef && { ref: forwardRef }) };
  return (
    <View style={box}>
      {defaultSource ? (
        <View {...picture} key={id}>
          <Image
            source={defaultSource}
            resizeMode={contentFit}
            tintColor={props.tintDefaultSource ? changeOpacity(theme.centerChannelColor, 0.2) : undefined}
            onError={onError}
            style={getStyles(theme).fill}
          />
        </View>
      ) : (
        <FadingImage
          {...picture}
          recyclingKey={picture.nativeID}
          placeholder={sourceOf(thumbnailUri)}
          source={wasInView || !thumbnailUri ? sourceOf(imageUri) : undefined}
          contentFit={contentFit}
          onLoad={onLoad}
          onError={onError}
        />
      )}
      <View style={getStyles(theme).edge} />
    </View>
  );
}

const sourceOf = (uri?: string) => (uri ? { uri: pictureAddress(uri) } : undefined);

const getStyles = makeStyleSheetFromTheme((theme) => ({
  box: {
    alignItems: 'center',
    backgroundColor: changeOpacity(theme.centerChannelColor, 0.08),
    justifyContent: 'center',
    overflow: 'hidden',
  },
  fill: { height: '100%', width: '100%' },
  /** Without it, a white picture would melt into the page. */
  edge: {
    borderColor: changeOpacity(theme.centerChannelColor, 0.16),
    borderRadius: 'inherit',
    borderWidth: 1,
    inset: 0,
    pointerEvents: 'none',
    position: 'absolute',
  },
}));
