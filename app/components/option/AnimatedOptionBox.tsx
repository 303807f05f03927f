/*
 * Lays a confirmation over an `OptionBox` once the action has resolved to true. A press starts the
 * phase "confirming", and from there a timer leads through "fading" back to "ready". The phase
 * sets the styles, and style transitions do the movement.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import type { GlyphName } from '@/constants/glyphs';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { OptionBox } from './OptionBox';

interface Props {
  iconName: GlyphName;
  text: string;
  animatedIconName: GlyphName;
  animatedText: string;
  /** Resolves to whether it has succeeded. */
  onPress: () => Promise<boolean>;
  onAnimationEnd?: () => void;
}

/**
 * Used for the transitions and for the timer of the phase "fading", so that `onAnimationEnd` isn't
 * called before the cover is gone.
 */
const FADE_MS = 150;
const SHOWN_MS = 1200;

/** A box that shows for a moment that its action has succeeded. Until then it ignores further presses. */
export function AnimatedOptionBox({ iconName, text, animatedIconName, animatedText, onPress, onAnimationEnd }: Props) {
  const styles = getStyleSheet(useTheme());
  const [phase, setPhase] = useState<'ready' | 'confirming' | 'fading'>('ready');
  const isConfirming = phase === 'confirming';

  // An effect event sees the current props without being a dependency, so a new `onAnimationEnd`
  // doesn't start the timer again. The callback comes after 1200 + 150 = 1350 ms.
  const goOn = useEffectEvent(() => {
    setPhase(isConfirming ? 'fading' : 'ready');
    if (!isConfirming) onAnimationEnd?.();
  });
  useEffect(() => {
    if (phase === 'ready') return;
    const timer = setTimeout(goOn, phase === 'confirming' ? SHOWN_MS : FADE_MS);
    // Also runs when the box is removed, so `onAnimationEnd` isn't called afterwards.
    return () => clearTimeout(timer);
  }, [phase]);

  async function press() {
    // If the action resolves to false, the phase stays as it is and no confirmation appears.
    if (!isConfirming && (await onPress())) setPhase('confirming');
  }

  return (
    <View style={styles.box}>
      <OptionBox iconName={iconName} onPress={() => void press()} text={text} />
      <View role="status" aria-hidden={!isConfirming} style={[styles.cover, isConfirming && styles.shown]}>
        <View style={[styles.content, !isConfirming && styles.small]}>
          <GlimmarkIcon name={animatedIconName} size={24} style={styles.ink} />
          <Text numberOfLines={1} style={[styles.text, styles.ink]}>
            {animatedText}
          </Text>
        </View>
      </View>
    </View>
  );
}

/**
 * The cover lets presses through to the box below, which is why `press` itself has to check the
 * phase.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ buttonColor, onlineIndicator }) => ({
  box: { flex: 1, minWidth: 60 },
  cover: {
    ...StyleSheet.absoluteFill,
    backgroundColor: onlineIndicator,
    borderRadius: 4,
    justifyContent: 'center',
    opacity: 0,
    pointerEvents: 'none',
    transitionDuration: `${FADE_MS}ms`,
    transitionProperty: 'opacity',
  },
  shown: { opacity: 1 },
  content: { alignItems: 'center', transitionDuration: `${FADE_MS}ms`, transitionProperty: 'transform' },
  small: { transform: 'scale(0.25)' },
  text: typography('Body', 50, 'SemiBold'),
  ink: { color: buttonColor },
}));
