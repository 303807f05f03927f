import { platformText } from '@platform/text/texts';
import type { ActivityIndicatorProps } from 'react-native';
import { ActivityIndicator as Unnamed } from 'react-native-web';

/** It always has a name: a screen reader would say "progress bar" and no more. */
export function ActivityIndicator({ accessibilityLabel, ...props }: ActivityIndicatorProps) {
  return <Unnamed aria-label={accessibilityLabel || platformText('platform.refreshing')} {...props} />;
}
