import { useState } from 'react';
import { Image, StyleSheet } from 'react-native';
import { GLYPHS, type GlyphName } from '@/constants/glyphs';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { webPictureAddress } from '@/utils/file/picture_address';
import { changeOpacity } from '@/utils/theme/color';

/** The name of an icon, or the web address of an image. */
export type OptionIconSource = GlyphName | { uri: string };

interface Props {
  icon: OptionIconSource;
  iconColor?: string;
  destructive?: boolean;
}

/** Draws an option's icon, or a plug if its image can't be loaded. */
export function OptionIcon({ icon, iconColor, destructive = false }: Props) {
  const theme = useTheme();
  const [hasFailed, setFailed] = useState(false);
  const uri = typeof icon === 'object' && webPictureAddress(icon.uri);
  if (uri && !hasFailed) return <Image source={{ uri }} style={styles.picture} onError={() => setFailed(true)} />;
  const name = typeof icon === 'object' ? 'power-plugin-outline' : icon;
  const color = destructive ? theme.dndIndicator : changeOpacity(theme.centerChannelColor, 0.64);
  return <GlimmarkIcon name={name} size={24} color={iconColor || color} />;
}

/** Reads an icon that an app has sent: the name of one of our icons, or else the address of an image. */
export const readOptionIcon = (icon?: string): OptionIconSource | undefined =>
  icon ? (GLYPHS.find((glyph) => glyph === icon) ?? { uri: icon }) : undefined;

const styles = StyleSheet.create({ picture: { height: 24, width: 24 } });
