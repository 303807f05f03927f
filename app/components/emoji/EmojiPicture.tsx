import { useState } from 'react';
import { Image, StyleSheet } from 'react-native';
import { textSized } from '@/theme/typography';
import type { EmojiProps } from './emoji_props';
import thumb from './thumb.png';

interface Props extends Pick<EmojiProps, 'size' | 'commonStyle' | 'imageStyle' | 'testID'> {
  name: string;
  uri: string;
}

/** Draws an emoji that is an image. Pass `uri` as its `key` too, so that another image starts anew. */
export function EmojiPicture({ name, uri, size, commonStyle, imageStyle, testID }: Props) {
  const [isLoaded, setLoaded] = useState(false);
  return (
    <Image
      accessibilityLabel={name}
      onLoad={() => setLoaded(true)}
      resizeMode="contain"
      source={{ uri }}
      style={[
        size !== undefined && { height: textSized(size), width: textSized(size) },
        commonStyle,
        imageStyle,
        !isLoaded && styles.loading,
      ]}
      testID={testID}
    />
  );
}

const styles = StyleSheet.create({
  loading: { backgroundImage: `url(${thumb})`, backgroundSize: 'contain' },
});
