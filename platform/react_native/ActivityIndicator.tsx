import { platformText } from '@platform/text/texts';
import type { ActivityIndicatorProps } from 'react-native';
import { ActivityIndicator as Unnamed } from 'react-native-web';

/** Always has a name: without one, a screen reader says "progress bar" and no more. */
export function ActivityIndicator({ accessibilityLabel, color = '#1976d2', style, ...props }: ActivityIndicatorProps) {
  const name = accessibilityLabel || platformText('platform.refreshing');
  return <Unnamed aria-label={name} color="currentColor" style={[{ color }, style]} {...props} />;
}
