/*
 * Draws a text centred between two rules, which share the width that the text leaves free.
 */
import { StyleSheet, Text, View } from 'react-native';
import { typography } from '@/theme/typography';

interface Props {
  text: string;
  color: string;
  /**
   * Without it, the rules have the colour of the text.
   */
  ruleColor?: string;
  testID?: string;
}

/** A short text between two horizontal lines. */
export function Separator({ text, color, ruleColor = color, testID }: Props) {
  // One element can be drawn twice, since React elements are only descriptions.
  const rule = <View style={[styles.rule, { backgroundColor: ruleColor }]} />;
  return (
    <View style={styles.row}>
      {rule}
      <Text style={[styles.text, { color }]} testID={testID}>
        {text}
      </Text>
      {rule}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { alignItems: 'center', flexDirection: 'row', gap: 12, minHeight: 28, paddingHorizontal: 16 },
  rule: { flex: 1, height: 1 },
  text: typography('Body', 75, 'SemiBold'),
});
