import type { ReactNode, Ref } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { pictureBox } from '@/components/picture/GalleryPicture';
import { useWindowDimensions } from '@/hooks/device';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import type { ApiFileInfo } from '@/types/file';
import { calculateDimensions, type Size } from '@/utils/file/images';
import { changeOpacity } from '@/utils/theme/color';
import { FileIcon } from './FileIcon';

interface Props {
  /** The picture's size, if the box should have its proportions. By default it is a square as wide as its parent. */
  shape?: Partial<Size>;
  /** The greatest width of a box with a `shape`. */
  wrapperWidth: number;
  children: ReactNode;
}

/** The greatest height of a box, as a share of the window's longer side. */
const TALLEST = 0.45;
const UNKNOWN_SIZE = { width: 48, height: 48 };

/** Reserves the space of a thumbnail, so that nothing moves when the picture arrives. */
export function ThumbnailBox({ shape, wrapperWidth, children }: Props) {
  const { width, height } = useWindowDimensions();
  const fitted =
    shape &&
    calculateDimensions(shape.height, shape.width, {
      viewPortWidth: wrapperWidth,
      viewPortHeight: TALLEST * Math.max(width, height),
    });
  const size = fitted ? pictureBox(fitted.width ? fitted : UNKNOWN_SIZE) : styles.square;
  return (
    <View style={[styles.box, size]} testID="thumbnail">
      {children}
    </View>
  );
}

interface BrokenProps {
  /** Shows as a file of its kind, for one that may be all right without a picture. */
  file?: ApiFileInfo;
  backgroundColor?: string;
  forwardRef?: Ref<ViewInstance>;
}

/** Fills the box if its picture can't be shown. */
export function BrokenThumbnail({ file, backgroundColor = 'transparent', forwardRef }: BrokenProps) {
  const { broken } = getStyleSheet(useTheme());
  return (
    <View ref={forwardRef} style={[StyleSheet.absoluteFill, broken]} testID="broken-thumbnail">
      <FileIcon file={file} failed={!file} backgroundColor={backgroundColor} />
    </View>
  );
}

const RADIUS = 5;

/** The style of a picture that fills the box. */
export const thumbnailStyle = { borderRadius: RADIUS, inset: 0, position: 'absolute' } as const;

const styles = StyleSheet.create({
  box: { borderRadius: RADIUS, overflow: 'hidden' },
  square: { aspectRatio: 1, width: '100%' },
});

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  broken: {
    alignItems: 'center',
    borderColor: changeOpacity(centerChannelColor, 0.2),
    borderRadius: 4,
    borderWidth: 1,
    justifyContent: 'center',
  },
}));
