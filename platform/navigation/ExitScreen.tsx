import { restartApp } from '@platform/device/window_pause';
import { platformText } from '@platform/text/texts';
import { Pressable, StyleSheet, Text, View } from 'react-native';

/** Takes the place of the app after `Navigation.exitApp`. */
export function ExitScreen() {
  return (
    <View style={styles.screen}>
      <Text style={styles.text}>{platformText('platform.closed')}</Text>
      <Pressable accessibilityRole="button" style={styles.button} onPress={restartApp}>
        <Text style={styles.label}>{platformText('platform.closed.open_again')}</Text>
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  screen: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    backgroundColor: '#1e325c',
    gap: 24,
    justifyContent: 'center',
  },
  text: { color: '#fff', fontSize: 18 },
  button: { backgroundColor: '#fff', borderRadius: 4, justifyContent: 'center', minHeight: 48, paddingHorizontal: 24 },
  label: { color: '#1e325c', fontSize: 16, fontWeight: '600' },
});
