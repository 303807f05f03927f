import { Platform } from '@platform/react_native/platform';
import type { ReactNode } from 'react';
import { type Insets, Pressable, View } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

export interface HeaderPressableProps {
  /** Undefined only where what it holds says it. */
  accessibilityLabel: string | undefined;
  onPress?: () => void;
  /** How far beside it a finger still meets it. */
  margin: number | Insets;
  /** A press shows by a paler glyph, or as the system shows it: on Android by a spot round it. */
  buttonType?: 'native' | 'opacity';
  rippleRadius?: number;
  /** Whether the spot reaches beyond the glyph. */
  borderless?: boolean;
  testID?: string;
  children: ReactNode;
}

export const HEADER_ICON_SIZE = 24;

/** A button in a header's bar. */
export function HeaderPressable(props: HeaderPressableProps) {
  const { buttonType, rippleRadius = 20, borderless = true, margin, children, ...button } = props;
  const styles = getStyleSheet(useTheme());
  const dims = Platform.OS === 'ios' || buttonType === 'opacity';
  const radius = borderless ? rippleRadius : HEADER_ICON_SIZE / 2;
  const edge = HEADER_ICON_SIZE / 2 - radius;
  const spot = { borderRadius: borderless ? radius : 0, bottom: edge, left: edge, top: edge, width: 2 * radius };
  return (
    <Pressable {...button} role="button" style={dims ? dimsOnPress(styles.button) : styles.button}>
      {({ pressed }) => (
        <>
          <TouchMargin size={margin} />
          {pressed && !dims && <View style={[styles.spot, spot]} />}
          {children}
        </>
      )}
    </Pressable>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ sidebarHeaderTextColor }) => ({
  button: { alignItems: 'center', flexDirection: 'row' },
  spot: { backgroundColor: changeOpacity(sidebarHeaderTextColor, 0.16), position: 'absolute' },
}));
