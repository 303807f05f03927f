import { useTab } from '@platform/navigation/Tabs';
import { StyleSheet } from 'react-native';

/** A style for the content of a tab, which fades in from the left or the right when the tab is opened. */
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
