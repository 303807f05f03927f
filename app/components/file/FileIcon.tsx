import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import type { GlyphName } from '@/constants/glyphs';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { type FileKind, getFileType } from '@/utils/file/file';

interface Props {
  file?: Parameters<typeof getFileType>[0];
  /** Whether the upload has failed. */
  failed?: boolean;
  /** Whether to draw the icon for a missing picture. */
  defaultImage?: boolean;
  /** With `defaultImage`, draws a smaller icon. */
  smallImage?: boolean;
  iconSize?: number;
  iconColor?: string;
  backgroundColor?: string;
  testID?: string;
}

type Look = readonly [GlyphName, string];

const BLUE = '#338AFF';
const RED = '#ED522A';
const GREEN = '#1CA660';
const GREY = '#999999';

const FAILED: Look = ['file-image-broken-outline-large', GREY];
const SMALL_IMAGE: Look = ['image-outline', BLUE];
const LOOKS: Record<FileKind, Look> = {
  audio: ['file-audio-outline-large', BLUE],
  code: ['file-code-outline-large', BLUE],
  image: ['file-image-outline-large', BLUE],
  other: ['file-generic-outline-large', BLUE],
  patch: ['file-patch-outline-large', BLUE],
  pdf: ['file-pdf-outline-large', RED],
  presentation: ['file-powerpoint-outline-large', RED],
  spreadsheet: ['file-excel-outline-large', GREEN],
  text: ['file-text-outline-large', GREY],
  video: ['file-video-outline-large', BLUE],
  word: ['file-word-outline-large', BLUE],
  zip: ['file-zip-outline-large', BLUE],
};

export function FileIcon({ iconSize = 48, iconColor, backgroundColor, testID = 'file-icon', ...file }: Props) {
  const { centerChannelBg = 'transparent' } = useTheme();
  const [name, color] = getLook(file);
  const background: StyleProp<ViewStyle> = { backgroundColor: backgroundColor ?? centerChannelBg };
  return (
    <View style={[styles.box, background]} testID={testID}>
      <GlimmarkIcon name={name} size={iconSize} color={iconColor ?? color} />
    </View>
  );
}

function getLook({ file, failed, defaultImage, smallImage }: Props): Look {
  if (failed) return FAILED;
  if (defaultImage) return smallImage ? SMALL_IMAGE : LOOKS.image;
  return LOOKS[getFileType(file)];
}

const styles = StyleSheet.create({ box: { alignItems: 'center', borderRadius: 4, justifyContent: 'center' } });
