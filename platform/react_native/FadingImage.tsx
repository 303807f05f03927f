import { type Ref, useState } from 'react';
import {
  Image,
  type ImageProps,
  type StyleProp,
  StyleSheet,
  View,
  type ViewInstance,
  type ViewStyle,
} from 'react-native';

interface Props extends Pick<ImageProps, 'accessibilityLabel' | 'nativeID' | 'onError' | 'onLoad' | 'testID'> {
  ref?: Ref<ViewInstance>;
  /** While there is none, the placeholder stays. */
  source?: { uri: string };
  placeholder?: { uri: string };
  contentFit?: 'contain' | 'cover';
  /** How long the placeholder takes to fade into the picture, in ms. */
  transition?: number;
  /** When the key changes, nothing of the last picture stays while the next one loads. */
  recyclingKey?: string;
  style?: StyleProp<ViewStyle>;
}

/** A picture with a placeholder, often a small and blurred one, that shows until the picture has loaded. */
export function FadingImage({ recyclingKey, source, ...props }: Props) {
  return <OnePicture key={recyclingKey ?? source?.uri} source={source} {...props} />;
}

function OnePicture(props: Omit<Props, 'recyclingKey'>) {
  const { source, placeholder, contentFit = 'contain', transition = 300, style, onLoad, onError, ...rest } = props;
  const [isLoaded, setLoaded] = useState(false);
  const fade = { transitionDuration: `${transition}ms`, transitionProperty: 'opacity' };
  return (
    <View {...rest} style={[styles.box, style]}>
      {placeholder && (
        <Image source={placeholder} resizeMode="cover" style={[styles.fill, fade, { opacity: isLoaded ? 0 : 1 }]} />
      )}
      {source && (
        <Image
          source={source}
          resizeMode={contentFit}
          style={[styles.fill, fade, { opacity: isLoaded ? 1 : 0 }]}
          onError={onError}
          onLoad={(event) => {
            setLoaded(true);
            onLoad?.(event);
          }}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  box: { overflow: 'hidden' },
  // `Image` sets `contain: size`, with which WebKit squeezes an SVG.
  fill: { contain: 'none', position: 'absolute', width: '100%', height: '100%' },
});
