import { Platform } from '@platform/react_native/platform';
import type { ReactNode } from 'react';
import { type Insets, Pressable, View } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

export interface HeaderPressableProps {
  /** May only be undefined if the children have a text. */
  accessibilityLabel: string | undefined;
  onPress?: () => void;
  /** How many points beside the button a press still counts. */
  margin: number | Insets;
  /** How a press is shown: "opacity" makes the icon paler, and "native" shows a ripple on Android. */
  buttonType?: 'native' | 'opacity';
  rippleRadius?: number;
  /** Whether the ripple may be larger than the button. */
  borderless?: boolean;
  testID?: string;
  children: ReactNode;
}

export const HEADER_ICON_SIZE = 24;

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
