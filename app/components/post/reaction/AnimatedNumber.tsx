import { movementTime } from '@platform/device/reduced_motion';
import { useState } from 'react';
import { type StyleProp, StyleSheet, Text, type TextStyle, View } from 'react-native';

interface Props {
  animateToNumber: number;
  /** In milliseconds. */
  animationDuration?: number;
  fontStyle?: StyleProp<TextStyle>;
  /** How far the digits swing beyond their final place. */
  easing?: number;
}

const DIGITS = [...'0123456789'];
const EASING_STEPS = 24;

/** Draws an integer whose digits roll when it changes. Before the first change it is a simple text. */
export function AnimatedNumber({ animateToNumber: value, animationDuration = 1400, fontStyle, easing = 1.2 }: Props) {
  const [shown, setShown] = useState({ value, previous: value });
  if (shown.value !== value) setShown({ value, previous: shown.value });
  const font = [fontStyle, styles.digits];
  if (shown.previous === shown.value) return <Text style={font}>{value}</Text>;

  const digits = String(Math.abs(value));
  const starts = String(Math.abs(shown.previous)).padStart(digits.length, '0').slice(-digits.length);
  const timing = { animationDuration: movementTime(animationDuration), animationTimingFunction: elastic(easing) };
  return (
    <View style={styles.window}>
      <Text style={[font, styles.placeholder]}>{value}</Text>
      {/* The key restarts the animations for each value. */}
      <View key={value} aria-hidden style={styles.reels}>
        {value < 0 && <Text style={font}>-</Text>}
        {Array.from(digits, (digit, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: digits have no ids.
          <Text key={place} style={[font, rollsFrom[starts.charAt(place)], timing, showing(digit)]}>
            {DIGITS.join('\n')}
          </Text>
        ))}
      </View>
    </View>
  );
}

const showing = (digit: string) => ({ transform: `translateY(${-10 * Number(digit)}%)` });

function elastic(bounciness: number) {
  const points = Array.from({ length: EASING_STEPS + 1 }, (_, step) => {
    const angle = (step / EASING_STEPS) * Math.PI;
    return (1 - Math.cos(angle / 2) ** 3 * Math.cos(angle * bounciness)).toFixed(3);
  });
  return `linear(${points.join()})`;
}

const rollsFrom = StyleSheet.create(
  Object.fromEntries(DIGITS.map((digit) => [digit, { animationKeyframes: { from: showing(digit) } }])),
);

const styles = StyleSheet.create({
  digits: { fontVariant: ['tabular-nums'] },
  window: { overflow: 'hidden' },
  placeholder: { opacity: 0 },
  reels: { flexDirection: 'row', position: 'absolute', userSelect: 'none' },
});
