/*
 * Draws a decorative backdrop from two inline SVGs, a crescent near the top right and waves along
 * the bottom, tinted with the theme's colours. The kind of device picks one of two sets of sizes
 * and shapes. The backdrop takes no touches, and its drawings are hidden from screen readers.
 */
import { StyleSheet, View } from 'react-native';
import type { Theme } from '@/constants/preferences';
import { useIsTablet } from '@/hooks/device';
import { changeOpacity } from '@/utils/theme/color';

/**
 * Each wave is closed along the bottom of a 100 by 100 box, so the areas overlap and the tint
 * deepens downwards: three layers of 0.06 give about 0.17. The paths also serve as React keys, so
 * they must differ within a set.
 */
const PHONE = {
  moon: 108,
  sea: '20%',
  waves: [
    'M0 30C17-4 33-4 50 30S83 64 100 30V100H0z',
    'M0 58C17 78 33 78 50 58S83 38 100 58V100H0z',
    'M0 82C17 70 33 70 50 82S83 94 100 82V100H0z',
  ],
};

const TABLET = {
  moon: 144,
  sea: '24%',
  waves: [
    'M0 24C12-2 25-2 37 24S62 50 75 24 92 8 100 18V100H0z',
    'M0 56C12 76 25 76 37 56S62 36 75 56 92 70 100 62V100H0z',
    'M0 82C12 70 25 70 37 82S62 94 75 82 92 74 100 78V100H0z',
  ],
};

/** The picture behind the screens for adding a server and signing in: the moon over the sea. */
export function Background({ theme }: { theme: Theme }) {
  const { moon, sea, waves } = useIsTablet() ? TABLET : PHONE;
  // `preserveAspectRatio="none"` stretches the waves to the full width whatever the screen's
  // shape. The moon has equal sides and keeps its proportions.
  return (
    <View style={[styles.background, { backgroundColor: changeOpacity(theme.centerChannelColor, 0.06) }]}>
      <svg
        aria-hidden
        width={moon}
        height={moon}
        viewBox="0 0 20 20"
        style={{ position: 'absolute', right: '5%', top: '7%' }}
      >
        <path d="M10 0a10 10 0 1 0 10 10A8 8 0 0 1 10 0z" fill={theme.buttonBg} fillOpacity={0.12} />
      </svg>
      <svg
        aria-hidden
        width="100%"
        height={sea}
        viewBox="0 0 100 100"
        preserveAspectRatio="none"
        style={{ bottom: 0, left: 0, position: 'absolute' }}
      >
        {waves.map((wave) => (
          <path key={wave} d={wave} fill={theme.buttonBg} fillOpacity={0.06} />
        ))}
      </svg>
    </View>
  );
}

const styles = StyleSheet.create({
  background: { ...StyleSheet.absoluteFill, overflow: 'hidden', pointerEvents: 'none' },
});
