import { StyleSheet } from 'react-native';
import { FLOATING_EDGE } from '@/constants/view';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

/** The colour of texts on the bars of calls, whose backgrounds don't depend on the theme. */
export const ON_BAR = '#ffffff';

export const barStyles = StyleSheet.create({
  bar: {
    ...FLOATING_EDGE,
    borderRadius: 8,
    boxShadow: '0 4px 12px rgba(0, 0, 0, 0.16)',
    flexDirection: 'row',
    overflow: 'hidden',
  },
  /** The part of a bar that opens the call or its channel when pressed. Other buttons must be beside it, not inside. */
  main: { alignItems: 'center', flex: 1, flexDirection: 'row', gap: 8, paddingLeft: 12 },
  /** The name of the call's server. */
  server: { ...typography('Body', 25, 'SemiBold'), color: changeOpacity(ON_BAR, 0.72), textTransform: 'uppercase' },
});
