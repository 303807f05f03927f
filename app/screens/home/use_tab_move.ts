import { useTab } from '@platform/navigation/Tabs';
import { StyleSheet } from 'react-native';

/** A style for a tab's content: it fades in from the side from which the tab was last entered. */
export function useTabMove() {
  const { isFocused, params } = useTab();
  if (isFocused) return styles.moving;
  const side = params?.direction === 'left' ? styles.left : params?.direction === 'right' && styles.right;
  return [styles.moving, styles.hidden, side];
}

const styles = StyleSheet.create({
  moving: { transitionDuration: '150ms', transitionProperty: 'opacity, transform' },
  hidden: { opacity: 0 },
  left: { transform: 'translateX(-25px)' },
  right: { transform: 'translateX(25px)' },
});
