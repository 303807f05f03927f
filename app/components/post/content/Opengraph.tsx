import { memo } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity, colouredText } from '@/utils/theme/color';
import { openLinkOrAlert } from '@/utils/url/open_link';
import type { EmbedProps } from './embed_props';
import { selectOpenGraphData } from './embeds';
import { OpengraphImage } from './OpengraphImage';

/** A card with the title, description and image that a linked website provides. */
export const Opengraph = memo(function Opengraph(props: EmbedProps) {
  const { link, metadata, isReplyPost } = props;
  const intl = useIntl();
  const styles = getStyles(useTheme());
  const open = usePreventDoubleTap(() => openLinkOrAlert(intl, link));
  const data = selectOpenGraphData(metadata);
  if (!data) return null;
  return (
    <View style={styles.card} testID="opengraph">
      {data.siteName !== '' && (
        <Text numberOfLines={1} style={styles.site}>
          {data.siteName}
        </Text>
      )}
      <Pressable role="link" onPress={open} style={dimsOnPress(isReplyPost && styles.inReply)}>
        <Text numberOfLines={3} style={styles.title}>
          {data.title || data.url || link}
        </Text>
      </Pressable>
      {data.description !== '' && (
        <Text numberOfLines={5} style={styles.description}>
          {data.description}
        </Text>
      )}
      {data.images.length > 0 && Boolean(metadata?.images) && (
        <OpengraphImage {...props} openGraphImages={data.images} />
      )}
    </View>
  );
});

const getStyles = makeStyleSheetFromTheme((theme) => ({
  card: {
    borderColor: changeOpacity(theme.centerChannelColor, 0.2),
    borderRadius: 3,
    borderWidth: 1,
    gap: 6,
    marginTop: 10,
    padding: 10,
  },
  site: { ...typography('Body', 75), color: changeOpacity(theme.centerChannelColor, 0.5) },
  title: { ...typography('Body', 100), color: colouredText(theme.linkColor, theme.centerChannelColor) },
  inReply: { marginRight: 10 },
  description: {
    ...typography('Body', 100),
    color: changeOpacity(theme.centerChannelColor, 0.7),
    fontSize: 13,
    lineHeight: 18,
  },
}));
