import { StyleSheet } from 'react-native';
import type { Theme } from '@/constants/preferences';
import { Loading } from './Loading';

/** A spinner that appears only after a while, for content that mostly comes at once. */
export const LateSpinner = ({ color }: { color: keyof Theme }) => (
  <Loading containerStyle={styles.spinner} size="large" themeColor={color} />
);

const styles = StyleSheet.create({
  spinner: {
    animationDuration: '300ms',
    animationKeyframes: { from: { opacity: 0 }, to: { opacity: 0 } },
    flex: 1,
    justifyContent: 'center',
  },
});
