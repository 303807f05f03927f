import { type Insets, StyleSheet, View } from 'react-native';
import { makeStyleSheetFromSize } from '@/theme/style_sheet';
import { onceForEach } from '@/utils/async/once_for_each';

interface Props {
  /** In a row, pass an object that doesn't change: its style is made once. */
  size: number | Insets | null | undefined;
}

/** Enlarges the area in which the `Pressable` around it can be pressed. No parent may cut off what overflows. */
export function TouchMargin({ size }: Props) {
  const styles = typeof size === 'object' && size ? getUneven(size) : getEven(size ?? 0);
  return <View style={styles.margin} />;
}

const getEven = makeStyleSheetFromSize((size) => marginOf({ top: size, bottom: size, left: size, right: size }));
const getUneven = onceForEach((insets: Insets) => StyleSheet.create(marginOf(insets)));

const marginOf = ({ top = 0, bottom = 0, left = 0, right = 0 }: Insets) => ({
  margin: { bottom: -bottom, left: -left, position: 'absolute', right: -right, top: -top } as const,
});
