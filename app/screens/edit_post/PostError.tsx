/*
 * Shows one error in a row; the message wraps to at most ten lines, while the optional extra, such
 * as `4010 / 4000`, keeps its width at the right because it may not shrink.
 */
import { StyleSheet, View } from 'react-native';
import { ErrorTextComponent } from '@/components/form/ErrorTextComponent';

interface Props {
  errorLine: string;
  /** Shown at the end of the line. */
  errorExtra?: string;
}

export function PostError({ errorLine, errorExtra }: Props) {
  return (
    <View style={[styles.line, { paddingHorizontal: errorExtra ? 15 : 10 }]}>
      <ErrorTextComponent error={errorLine} numberOfLines={10} textStyle={styles.text} />
      {errorExtra && <ErrorTextComponent error={errorExtra} textStyle={styles.extra} />}
    </View>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', gap: 8, justifyContent: 'space-between' },
  text: { flexShrink: 1 },
  extra: { flexShrink: 0 },
});
