import { useState } from 'react';
import { Image, StyleSheet } from 'react-native';
import { AnotherTry } from '@/components/picture/AnotherTry';
import { makeStyleSheetFromSize } from '@/theme/style_sheet';
import { textSized } from '@/theme/typography';
import type { EmojiProps } from './emoji_props';
import thumb from './thumb.png';

interface Props extends Pick<EmojiProps, 'size' | 'commonStyle' | 'imageStyle' | 'testID'> {
  name: string;
  uri: string;
  onFailure?: () => void;
}

/** Draws an emoji that is an image. Pass `uri` as its `key` too, so that another image starts anew. */
export function EmojiPicture({ name, uri, size, commonStyle, imageStyle, testID, onFailure }: Props) {
  const [isLoaded, setLoaded] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  const [attempt, setAttempt] = useState(1);
  return (
    <>
      <Image
        key={attempt}
        accessibilityLabel={name}
        onError={() => {
          setFailed(true);
          onFailure?.();
        }}
        onLoad={() => setLoaded(true)}
        resizeMode="contain"
        source={{ uri }}
        style={[size !== undefined && getSizes(size).picture, commonStyle, imageStyle, !isLoaded && styles.loading]}
        testID={testID}
      />
      {hasFailed && !isLoaded && <AnotherTry onReconnection={() => setAttempt(attempt + 1)} />}
    </>
  );
}

/** Emoji that are characters reach below the line of the text. */
const DEPTH = 0.15;

const getSizes = makeStyleSheetFromSize((size) => ({
  picture: { height: textSized(size), verticalAlign: textSized(-DEPTH * size), width: textSized(size) },
}));

const styles = StyleSheet.create({
  loading: { backgroundImage: `url(${thumb})`, backgroundSize: 'contain' },
});
