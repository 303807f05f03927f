import { StyleSheet, Text, type TextProps } from 'react-native';

/**
 * A text for screen readers alone. With the role "status" they say it whenever it changes, and with "log" only what is
 * added. It must then be there before it has something to say, or some of them miss that.
 */
export const UnseenText = (props: Pick<TextProps, 'children' | 'role'>) => <Text {...props} style={styles.unseen} />;

const styles = StyleSheet.create({
  unseen: { height: 1, opacity: 0, overflow: 'hidden', pointerEvents: 'none', position: 'absolute', width: 1 },
});
