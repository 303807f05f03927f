import { StyleSheet, Text, View } from 'react-native';
import { useTheme } from '@/theme/theme_context';

export function UnbuiltScreen({ componentId }: { componentId: string }) {
  const color = useTheme().centerChannelColor;
  return (
    <View style={styles.screen}>
      <Text accessibilityRole="header" style={{ color }}>
        The screen “{componentId}” isn’t built yet.
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({ screen: { alignItems: 'center', flex: 1, justifyContent: 'center', padding: 24 } });
