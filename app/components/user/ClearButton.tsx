import { Pressable } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import type { GlyphName } from '@/constants/glyphs';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  label: string;
  handlePress: () => void;
  iconName?: GlyphName;
  size?: number;
  containerSize?: number;
  testID?: string;
}

/** The button that clears a custom status. */
export function ClearButton({ iconName = 'close-circle', size = 20, containerSize = 40, ...props }: Props) {
  const color = changeOpacity(useTheme().centerChannelColor, 0.52);
  const press = usePreventDoubleTap(props.handlePress);
  return (
    <Pressable
      role="button"
      aria-label={props.label}
      onPress={() => press()}
      style={dimsOnPress({
        alignItems: 'center',
        height: containerSize,
        justifyContent: 'center',
        width: containerSize,
      })}
      testID={props.testID}
    >
      <GlimmarkIcon name={iconName} size={size} color={color} />
    </Pressable>
  );
}
