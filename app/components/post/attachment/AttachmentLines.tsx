/** The smaller parts of a message attachment: author, title, thumbnail and footer. */
import { useIntl } from 'react-intl';
import { Image, type ImageStyle, Pressable, type StyleProp, Text, type TextStyle, View } from 'react-native';
import { type CardPlace, CardTitle } from '@/components/post/card/CardMarkdown';
import { getCardStyles } from '@/components/post/card/card_styles';
import { dimsOnPress } from '@/components/press_feedback';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { webPictureAddress } from '@/utils/file/picture_address';
import { firstPieceOf } from '@/utils/markdown/drawing_cost';
import { changeOpacity, colouredText } from '@/utils/theme/color';
import { openLinkOrAlert } from '@/utils/url/open_link';

/**
 * `MessageAttachments` uses it too, to keep the card's head clear of the picture, so both follow a
 * change here.
 */
export const THUMBNAIL_SIZE = 45;

/**
 * The name becomes a link only if there is an address for it. An icon without a name is still
 * drawn, and with neither the whole line is left out.
 */
export function AttachmentAuthor({ icon, link, name }: { icon?: string; link?: string; name?: string }) {
  const styles = getStyleSheet(useTheme());
  if (!icon && !name) return null;
  return (
    <View style={styles.line}>
      <SmallPicture style={styles.icon} uri={icon} />
      {name && link ? (
        <Link link={link} style={[styles.note, styles.linkedNote]} text={name} />
      ) : (
        <Text style={styles.note}>{firstPieceOf(name ?? '')}</Text>
      )}
    </View>
  );
}

/** The title supports Markdown unless it has a link. */
export function AttachmentTitle({ link, ...title }: Omit<CardPlace, 'part'> & { link?: string; value: string }) {
  const theme = useTheme();
  // Only this branch uses the place, such as `channelId`. A linked title is plain text and needs
  // just its value.
  if (!link) return <CardTitle {...title} />;
  return <Link link={link} style={[getCardStyles(theme).title, getStyleSheet(theme).linkedTitle]} text={title.value} />;
}

/**
 * The picture is positioned absolutely, 10 from the top and right edges of its parent, and takes
 * no room in the layout. The caller has to leave space for it.
 */
export const AttachmentThumbnail = ({ uri }: { uri: string }) => (
  <SmallPicture style={getStyleSheet(useTheme()).thumbnail} uri={uri} />
);

/**
 * The text is cut to one line, unlike the author's name, which may wrap.
 */
export function AttachmentFooter({ icon, text }: { icon?: string; text: string }) {
  const styles = getStyleSheet(useTheme());
  return (
    <View style={styles.line}>
      <SmallPicture style={styles.icon} uri={icon} />
      <Text numberOfLines={1} style={styles.note}>
        {firstPieceOf(text)}
      </Text>
    </View>
  );
}

function Link({ link, style, text }: { link: string; style: StyleProp<TextStyle>; text: string }) {
  const intl = useIntl();
  // Guards against a quick second press opening the link twice.
  const open = usePreventDoubleTap(() => openLinkOrAlert(intl, link));
  return (
    <Pressable role="link" onPress={open} style={dimsOnPress(getStyleSheet(useTheme()).link)}>
      <Text style={style}>{firstPieceOf(text)}</Text>
    </Pressable>
  );
}

function SmallPicture({ style, uri = '' }: { style: ImageStyle; uri?: string }) {
  // Without a usable address no picture is drawn, so callers may pass a missing icon unchecked.
  const address = webPictureAddress(uri);
  return address && <Image resizeMode="contain" source={{ uri: address }} style={style} />;
}

/**
 * `linkedNote` and `linkedTitle` only set a colour and must come after the base style in a style
 * array, or the base colour would win. `flexShrink` lets a long text wrap beside the icon instead
 * of running out of the line, and `alignSelf` keeps a link's pressable area from stretching across
 * the card.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, linkColor }) => ({
  line: { alignItems: 'center', flexDirection: 'row', gap: 5 },
  icon: { height: 12, width: 12 },
  note: { ...typography('Body', 50), color: changeOpacity(centerChannelColor, 0.5), flexShrink: 1 },
  link: { alignSelf: 'flex-start', flexShrink: 1, maxWidth: '100%' },
  linkedNote: { color: colouredText(linkColor, centerChannelColor) },
  linkedTitle: { color: colouredText(linkColor, centerChannelColor) },
  thumbnail: { height: THUMBNAIL_SIZE, position: 'absolute', right: 10, top: 10, width: THUMBNAIL_SIZE },
}));
