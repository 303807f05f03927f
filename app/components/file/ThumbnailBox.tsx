import type { ReactNode, Ref } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { pictureBox } from '@/components/picture/GalleryPicture';
import { useWindowDimensions } from '@/hooks/device';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { calculateDimensions, type Size } from '@/utils/file/images';
import { changeOpacity } from '@/utils/theme/color';
import { FileIcon } from './FileIcon';

interface Props {
  /** The picture's own size, when it is to keep its shape. Without it the box is a square as wide as its parent. */
  shape?: Partial<Size>;
  /** The most that a picture with a shape may take. */
  wrapperWidth: number;
  children: ReactNode;
}

/** Of the window's longer side. */
const TALLEST = 0.45;
const UNKNOWN_SIZE = { width: 48, height: 48 };

/** The room of a picture's or a video's thumbnail, which it has before anything is loaded. */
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
  backgroundColor?: string;
  forwardRef?: Ref<ViewInstance>;
}

/** Fills the box in place of a picture that can't be shown. */
export function BrokenThumbnail({ backgroundColor = 'transparent', forwardRef }: BrokenProps) {
  const { broken } = getStyleSheet(useTheme());
  return (
    <View ref={forwardRef} style={[StyleSheet.absoluteFill, broken]} testID="broken-thumbnail">
      <FileIcon failed backgroundColor={backgroundColor} />
    </View>
  );
}

const styles = StyleSheet.create({
  box: { borderRadius: 5, overflow: 'hidden' },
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
