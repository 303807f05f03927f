/*
 * Draws one shared file, as a picture if its dimensions are known and otherwise as an icon with
 * name, extension and size. A frame above either look turns to the error colour when the file
 * breaks a limit. Among several files each is a small square with a button that takes it out of
 * the share's state; a lone file is drawn larger and has no such button.
 */
import type { SharedItem } from '@platform/media/shared_data';
import { useIntl } from 'react-intl';
import { Image, Pressable, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { FileIcon } from '@/components/file/FileIcon';
import { TouchMargin } from '@/components/TouchMargin';
import { COLUMN_WIDTH } from '@/constants/view';
import { t } from '@/i18n/messages';
import { SIDE_MARGIN } from '@/share_extension/layout';
import { removeShareExtensionFile } from '@/share_extension/state';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { getFormattedFileSize } from '@/utils/file/file_size';
import { pictureAddress } from '@/utils/file/picture_address';
import { changeOpacity, quietText } from '@/utils/theme/color';
import { imageDimensions, isOverLimit, toFileInfo } from './attachment_limits';

/**
 * Used for small pictures and small file details alike, so that the tiles of a mixed share are of
 * equal size.
 */
const SMALL = { height: 104, width: 104 };
/**
 * Bounds a lone picture only; small ones take `SMALL` whatever their proportions.
 */
const MAX_HEIGHT = 156;
const REMOVE = { id: t('share_extension.remove_file'), defaultMessage: 'Remove {name}' };

interface Props {
  file: SharedItem;
  /** Whether it is one of several files, each of which can be removed. */
  isSmall?: boolean;
}

/** A shared file. A picture or video that the browser couldn't read is shown by its name, as any other file. */
export function Single({ file, isSmall, maxFileSize }: Props & { maxFileSize: number }) {
  const styles = getStyleSheet(useTheme());
  // A dimension that is absent or 0 leads to `Info`, so `Thumbnail` gets two usable numbers.
  const hasPicture = Boolean(file.width && file.height);
  const Look = hasPicture ? Thumbnail : Info;
  const hasError = isOverLimit(file, maxFileSize);
  // Only a lone file without a picture is stretched to the full width. A picture keeps the width
  // worked out for it, so that the frame, which fills this view, lies exactly around it. As the
  // frame is laid above the content, its thicker error border moves nothing.
  return (
    <View style={!isSmall && !hasPicture && styles.wide}>
      <Look file={file} isSmall={isSmall} />
      <View style={[styles.frame, hasError && styles.errorFrame]} testID={hasError ? 'share.file.error' : undefined} />
      {isSmall && <RemoveButton file={file} />}
    </View>
  );
}

/**
 * A video is drawn by its still image, with a play icon in the corner. Any other picture is drawn
 * from the file itself.
 */
function Thumbnail({ file: { filename, height = 0, width = 0, value, videoThumb }, isSmall }: Props) {
  const styles = getStyleSheet(useTheme());
  // In a window 400 wide, if that is less than `COLUMN_WIDTH`, 360 remain between the two margins.
  const room = Math.min(useWindowDimensions().width, COLUMN_WIDTH) - 2 * SIDE_MARGIN;
  // A picture 1200 wide and 900 high in a room of 360 is limited by its height: the scale is 156 /
  // 900, which gives 208 by 156.
  const size = isSmall ? SMALL : imageDimensions(height, width, { maxHeight: MAX_HEIGHT, maxWidth: room });
  return (
    <>
      <Image alt={filename} source={{ uri: pictureAddress(videoThumb ?? value) }} style={[styles.picture, size]} />
      {videoThumb && (
        <View style={styles.shade}>
          <GlimmarkIcon color="#ffffff" name="play" size={20} />
        </View>
      )}
    </>
  );
}

/**
 * `toFileInfo` has replaced missing values by empty texts and 0, so nothing here has to check for
 * them. The `trim` removes the space that would come first when there is no extension.
 */
function Info({ file, isSmall }: Props) {
  const styles = getStyleSheet(useTheme());
  const info = toFileInfo(file);
  return (
    <View style={isSmall ? styles.smallInfo : styles.largeInfo}>
      <FileIcon file={info} iconSize={isSmall ? 40 : 48} />
      <View style={isSmall ? styles.smallTexts : styles.largeTexts}>
        <Text numberOfLines={1} style={isSmall ? styles.smallName : styles.largeName}>
          {info.name}
        </Text>
        <Text numberOfLines={1} style={[styles.details, isSmall && styles.centred]}>
          {`${info.extension} ${getFormattedFileSize(info.size)}`.trim()}
        </Text>
      </View>
    </View>
  );
}

/**
 * The file's name is part of the label, so that a screen reader can tell the buttons of several
 * files apart. It is drawn after the frame and therefore lies above its corner.
 */
function RemoveButton({ file }: Props) {
  const styles = getStyleSheet(useTheme());
  return (
    <Pressable
      aria-label={useIntl().formatMessage(REMOVE, { name: file.filename })}
      onPress={() => removeShareExtensionFile(file)}
      role="button"
      style={styles.remove}
    >
      <TouchMargin size={10} />
      <GlimmarkIcon name="close-circle" size={24} style={styles.removeGlyph} />
    </Pressable>
  );
}

/**
 * The remove button reaches 8 beyond the corner, and its background hides the frame behind it. Its
 * radius of 12 is half of the icon's 24, which makes it round.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor, errorTextColor }) => ({
  wide: { alignSelf: 'stretch' },
  frame: {
    ...StyleSheet.absoluteFill,
    borderColor: changeOpacity(centerChannelColor, 0.16),
    borderRadius: 4,
    borderWidth: 1,
    pointerEvents: 'none',
  },
  errorFrame: { borderColor: errorTextColor, borderWidth: 2 },
  picture: { borderRadius: 4 },
  shade: {
    ...StyleSheet.absoluteFill,
    alignItems: 'flex-end',
    backgroundImage: 'linear-gradient(to bottom right, transparent 50%, rgba(0, 0, 0, 0.16))',
    borderRadius: 4,
    justifyContent: 'flex-end',
    padding: 4,
  },
  largeInfo: { alignItems: 'center', flexDirection: 'row', gap: 8, minHeight: 64, paddingHorizontal: 8 },
  smallInfo: { ...SMALL, alignItems: 'center', gap: 4, justifyContent: 'center', paddingHorizontal: 8 },
  largeTexts: { flex: 1 },
  smallTexts: { alignSelf: 'stretch' },
  largeName: { ...typography('Body', 200, 'SemiBold'), color: centerChannelColor },
  smallName: { ...typography('Body', 75, 'SemiBold'), color: centerChannelColor, textAlign: 'center' },
  details: { ...typography('Body', 75), color: quietText(centerChannelColor), textTransform: 'uppercase' },
  centred: { textAlign: 'center' },
  remove: { backgroundColor: centerChannelBg, borderRadius: 12, position: 'absolute', right: -8, top: -8 },
  removeGlyph: { color: changeOpacity(centerChannelColor, 0.64) },
}));
