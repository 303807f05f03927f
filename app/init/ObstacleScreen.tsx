import { StyleSheet, Text, useColorScheme, View } from 'react-native';
import { Button } from '@/components/Button';
import { getThemeFromState } from '@/navigation/navigation_options';
import { typography } from '@/theme/typography';
import { type Choice, type Obstacle, obstacle } from './obstacles';

/** The only screen while something keeps the app from opening. */
export function ObstacleScreen({ title, text, choices }: Obstacle) {
  // Draws again when the device turns dark or light, since without a theme `getThemeFromState` follows the device.
  useColorScheme();
  const theme = getThemeFromState();
  const color = theme.centerChannelColor;
  const take = ({ choose }: Choice) => {
    obstacle.next(undefined);
    choose();
  };
  return (
    <View role="alert" style={[styles.screen, { backgroundColor: theme.centerChannelBg }]}>
      <Text accessibilityRole="header" style={[styles.title, { color }]}>
        {title}
      </Text>
      {text && <Text style={[styles.text, { color }]}>{text}</Text>}
      {choices.map((choice, index) => (
        <Button
          key={choice.label}
          emphasis={index ? 'tertiary' : 'primary'}
          onPress={() => take(choice)}
          size="lg"
          text={choice.label}
          theme={theme}
        />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { ...StyleSheet.absoluteFill, alignItems: 'center', gap: 16, justifyContent: 'center', padding: 24 },
  title: { ...typography('Heading', 400), textAlign: 'center' },
  text: { ...typography('Body', 200), maxWidth: 480, textAlign: 'center' },
});
