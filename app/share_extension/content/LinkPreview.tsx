/*
 * Shows the link of a share, either alone as text or in a box with the link that the page gives
 * for itself and a picture. Whether the box appears depends on what `fetchOpenGraph` returns for
 * `url`. The picture keeps its own record of a failed load, so a broken one changes nothing in the
 * texts beside it.
 */
import { useState } from 'react';
import { Image, Text, View } from 'react-native';
import { from } from 'rxjs';
import { useObserved } from '@/hooks/use_observed';
import { SIDE_MARGIN } from '@/share_extension/layout';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { pictureAddress } from '@/utils/file/picture_address';
import { fetchOpenGraph, type OpenGraph } from '@/utils/post/open_graph';
import { changeOpacity, quietText } from '@/utils/theme/color';

/** Until the link's page has been read, which many pages don't allow, the link itself shows: it is sent in any case. */
export function LinkPreview({ url }: { url: string }) {
  const styles = getStyleSheet(useTheme());
  // The fallback makes the first render take the text branch below. `url` is in the list of keys,
  // so another link is read anew.
  const page = useObserved<OpenGraph | undefined>(() => from(fetchOpenGraph(url)), [url], { fallback: undefined });
  // A page that came back with `error` is treated like one that hasn't come yet, so a failed read
  // leaves the text as it is.
  if (!page || page.error) {
    return (
      <Text numberOfLines={2} style={styles.alone}>
        {url}
      </Text>
    );
  }
  return (
    <View style={styles.box} testID="share.link_preview">
      <View style={styles.texts}>
        <Text numberOfLines={2} style={styles.url}>
          {url}
        </Text>
        <Text numberOfLines={1} style={styles.link}>
          {page.link}
        </Text>
      </View>
      {page.imageURL && <Picture url={page.imageURL} />}
    </View>
  );
}

function Picture({ url }: { url: string }) {
  const styles = getStyleSheet(useTheme());
  const [hasFailed, setFailed] = useState(false);
  if (!hasFailed) {
    // Once `onError` has set the flag, the image gives way to an icon in a box of the same style,
    // so the row keeps its layout.
    return <Image onError={() => setFailed(true)} source={{ uri: pictureAddress(url) }} style={styles.picture} />;
  }
  return (
    <View style={styles.picture}>
      <GlimmarkIcon name="file-image-broken-outline-large" size={24} style={styles.broken} />
    </View>
  );
}

/**
 * The 96 of `minHeight` is the 72 of the picture plus twice the padding of 11 and twice the border
 * of 1, so the box is as high without a picture as with one.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, linkColor }) => ({
  alone: { ...typography('Body', 200), color: linkColor, marginHorizontal: SIDE_MARGIN, marginTop: 20 },
  box: {
    alignItems: 'center',
    borderColor: changeOpacity(centerChannelColor, 0.16),
    borderRadius: 4,
    borderWidth: 1,
    flexDirection: 'row',
    gap: 12,
    marginHorizontal: SIDE_MARGIN,
    marginTop: 20,
    minHeight: 96,
    padding: 11,
  },
  texts: { flex: 1, gap: 4 },
  url: { ...typography('Body', 200, 'SemiBold'), color: linkColor },
  link: { ...typography('Body', 75), color: quietText(centerChannelColor) },
  picture: { alignItems: 'center', borderRadius: 4, height: 72, justifyContent: 'center', width: 72 },
  broken: { color: changeOpacity(centerChannelColor, 0.56) },
}));
