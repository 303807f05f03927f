/*
 * Renders a pressable menu row with a label and an optional icon or picture on either side. Each
 * side hands its source to `ItemIcon`, which draws a glyph for a string, an image for an object
 * with a usable address, and otherwise nothing.
 */
import { useState } from 'react';
import { Image, type ImageStyle, Pressable, type StyleProp, Text, type TextStyle, View } from 'react-native';
import type { OptionIconSource } from '@/components/option/OptionIcon';
import { preventDoubleTap } from '@/hooks/double_tap';
import { useLabelSide } from '@/hooks/label_side';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import { webPictureAddress } from '@/utils/file/picture_address';
import { changeOpacity, colouredText } from '@/utils/theme/color';

interface Props {
  text: string;
  /** Must not change: only the first function is used. */
  onPress: () => void;
  destructive?: boolean;
  textStyles?: StyleProp<TextStyle>;
  /**
   * A string names a glyph and uses `leftIconStyles`; an object carries a picture's address and
   * uses `leftImageStyles`. The right side works the same way.
   */
  leftIcon?: OptionIconSource;
  leftIconStyles?: StyleProp<TextStyle>;
  leftImageStyles?: StyleProp<ImageStyle>;
  rightIcon?: OptionIconSource;
  rightIconStyles?: StyleProp<TextStyle>;
  rightImageStyles?: StyleProp<ImageStyle>;
  testID?: string;
}

/**
 * The row uses this as a minimum, so a label that wraps can make it higher.
 */
export const ITEM_HEIGHT = 48;

/**
 * Serves both as a negative margin, which takes the pressed background to the sheet's edges, and
 * as padding, which brings the content back into line. It has to equal the sheet's own side
 * padding.
 */
const SHEET_PADDING = 20;

/** A row in the menu of a bottom sheet. It reaches over the sheet's side padding. */
export function SlideUpPanelItem({ text, onPress, destructive = false, textStyles, testID, ...icons }: Props) {
  const styles = getStyleSheet(useTheme());
  // The initializer runs once, so the guard against double taps keeps its memory between renders.
  // A guard made anew on each render would forget the first tap.
  const [press] = useState(() => preventDoubleTap(onPress, 500));
  // False if the row isn't destructive, which a style list ignores. The colour comes after the
  // caller's icon styles but before `textStyles`, so a caller can recolour the label but not the
  // glyphs.
  const color = destructive && styles.destructive;
  return (
    <Pressable
      role="button"
      onPress={press}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
      testID={testID}
    >
      <ItemIcon icon={icons.leftIcon} style={[icons.leftIconStyles, color]} imageStyle={icons.leftImageStyles} />
      <Text style={[styles.text, useLabelSide(), color, textStyles]}>{text}</Text>
      <ItemIcon icon={icons.rightIcon} style={[icons.rightIconStyles, color]} imageStyle={icons.rightImageStyles} />
    </Pressable>
  );
}

interface IconProps {
  icon?: OptionIconSource;
  style: StyleProp<TextStyle>;
  imageStyle: StyleProp<ImageStyle>;
}

function ItemIcon({ icon, style, imageStyle }: IconProps) {
  const styles = getStyleSheet(useTheme());
  const uri = typeof icon === 'object' ? webPictureAddress(icon.uri) : undefined;
  // Returning null also drops the wrapper with its margin, so a missing icon or an unusable
  // address leaves no gap.
  if (typeof icon !== 'string' && !uri) return null;
  // The two style orders differ: `style` can override the glyph's colour, but `picture` comes last
  // and holds an image at 24 by 24 whatever `imageStyle` says.
  return (
    <View style={styles.icon}>
      {typeof icon === 'string' ? (
        <GlimmarkIcon name={icon} size={24} style={[styles.glyph, style]} />
      ) : (
        <Image source={{ uri }} style={[imageStyle, styles.picture]} />
      )}
    </View>
  );
}

const getStyleSheet = makeStyleSheetFromTheme((theme) => ({
  row: {
    alignItems: 'center',
    flexDirection: 'row',
    marginHorizontal: -SHEET_PADDING,
    minHeight: textSized(ITEM_HEIGHT),
    paddingHorizontal: SHEET_PADDING,
  },
  pressed: { backgroundColor: changeOpacity(theme.buttonBg, 0.08) },
  icon: { marginRight: 10 },
  picture: { height: 24, width: 24 },
  glyph: { color: changeOpacity(theme.centerChannelColor, 0.56) },
  text: { ...typography('Body', 200, 'Regular'), color: theme.centerChannelColor, flex: 1, marginRight: 5 },
  destructive: { color: colouredText(theme.dndIndicator, theme.centerChannelColor) },
}));
