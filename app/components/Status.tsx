import { StyleSheet, Text } from 'react-native';

/**
 * Tells screen readers each new text, and shows nothing. It must be there before it has something to say, or some of
 * them miss that.
 */
export const Status = ({ text }: { text: string }) => (
  <Text role="status" style={styles.unseen}>
    {text}
  </Text>
);

const styles = StyleSheet.create({
  unseen: { height: 1, opacity: 0, overflow: 'hidden', pointerEvents: 'none', position: 'absolute', width: 1 },
});
