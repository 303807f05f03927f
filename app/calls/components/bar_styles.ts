import { StyleSheet } from 'react-native';

/** The bars of calls have colours of their own, on which this can be read in every theme. */
export const ON_BAR = '#ffffff';

export const barStyles = StyleSheet.create({
  bar: {
    borderRadius: 8,
    boxShadow: '0 4px 12px rgba(0, 0, 0, 0.16)',
    flexDirection: 'row',
    overflow: 'hidden',
  },
  /** What is pressed to follow the bar. Its other buttons stand beside this, not in it. */
  main: { alignItems: 'center', flex: 1, flexDirection: 'row', gap: 8, paddingLeft: 12 },
});
