import { Platform } from '@platform/react_native/platform';
import type { Theme } from '@/constants/preferences';
import { changeOpacity } from '@/utils/theme/color';

/** Returns the colours of a switch that looks like the system's, but has the theme's colours. */
export function switchColors({ buttonBg, centerChannelColor }: Theme, { isOn }: { isOn: boolean }) {
  if (Platform.OS === 'ios') {
    return { thumbColor: '#FFFFFF', trackColor: { true: buttonBg, false: changeOpacity(centerChannelColor, 0.16) } };
  }
  return {
    thumbColor: isOn ? buttonBg : '#F3F3F3',
    trackColor: { true: changeOpacity(buttonBg, 0.32), false: changeOpacity(centerChannelColor, 0.24) },
  };
}
