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
  /** Until there is one, the placeholder stays. */
  source?: { uri: string };
  placeholder?: { uri: string };
  contentFit?: 'contain' | 'cover';
  /** How long the one fades into the other, in ms. */
  transition?: number;
  /** Under another key nothing of the last picture is seen again. */
  recyclingKey?: string;
  style?: StyleProp<ViewStyle>;
}

/** A picture that shows another one, often small and blurred, until it is there. */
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
  fill: { position: 'absolute', width: '100%', height: '100%' },
});
