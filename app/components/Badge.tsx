import { movementTime } from '@platform/device/reduced_motion';
import { useEffect, useRef, useState } from 'react';
import { type StyleProp, StyleSheet, Text, type TextProps, type TextStyle } from 'react-native';
import { useTheme } from '@/theme/theme_context';
import { textSized } from '@/theme/typography';

interface Props extends Omit<TextProps, 'style' | 'children'> {
  /** A negative number draws a dot without a number. */
  value: number;
  visible?: boolean;
  type?: keyof typeof SIZES;
  color?: string;
  backgroundColor?: string;
  borderColor?: string;
  style?: StyleProp<TextStyle>;
}

const SIZES = {
  Normal: { fontSize: 12, height: 22, minWidth: 26 },
  Small: { fontSize: 11, height: 20, minWidth: 24 },
} as const;
const DOT = { height: 12, minWidth: 12 };
const BORDER = 2;
const FADE_MS = 200;

/**
 * A count. With `position: 'relative'` it stands in a row and grows with the text size. Otherwise it sits at the corner
 * of its parent and keeps its size.
 */
export function Badge({
  value,
  visible = true,
  type = 'Normal',
  color,
  backgroundColor,
  borderColor,
  ...props
}: Props) {
  const theme = useTheme();
  const { isDrawn, hasBeenAway } = useFade(visible);
  const shown = useLastWhile(visible, value);
  if (!isDrawn) return null;

  const { style, ...textProps } = props;
  const own = StyleSheet.flatten(style) ?? {};
  const { fontSize, height, minWidth } = SIZES[type];
  const sized = own.position === 'relative' ? textSized : (points: number) => `${points}px`;
  const size = shown < 0 ? DOT : { fontSize: sized(fontSize), height: sized(height), minWidth: sized(minWidth) };
  return (
    <Text
      numberOfLines={1}
      {...textProps}
      style={[
        styles.badge,
        hasBeenAway && styles.appears,
        { backgroundColor: backgroundColor ?? theme.mentionBg, color: color ?? theme.mentionColor },
        size,
        { lineHeight: `calc(${sized(height)} - ${2 * BORDER}px)` },
        shown >= 0 && (shown < 99 ? styles.number : styles.manyNumbers),
        own,
        { borderColor: borderColor ?? own.borderColor ?? theme.centerChannelBg },
        !visible && styles.hidden,
      ]}
    >
      {textOf(shown)}
    </Text>
  );
}

/** The space isn't visible. It separates the number from the text before it in what screen readers read. */
function textOf(value: number) {
  if (value < 0) return '';
  return value < 99 ? ` ${value}` : ' 99+';
}

/** Keeps the badge drawn until it has faded out. A badge that is visible from the start doesn't fade in. */
function useFade(visible: boolean) {
  const [away, setAway] = useState({ now: !visible, ever: !visible });
  useEffect(() => {
    if (visible) return setAway(({ ever }) => ({ now: false, ever }));
    const timer = setTimeout(() => setAway({ now: true, ever: true }), FADE_MS);
    return () => clearTimeout(timer);
  }, [visible]);
  return { isDrawn: visible || !away.now, hasBeenAway: away.ever };
}

/** Keeps the last number while the badge fades out, since `value` is often 0 by then. */
function useLastWhile(visible: boolean, value: number) {
  const last = useRef(value);
  useEffect(() => {
    if (visible) last.current = value;
  }, [visible, value]);
  return visible ? value : last.current;
}

const styles = StyleSheet.create({
  badge: {
    alignSelf: 'flex-end',
    borderRadius: 24,
    borderWidth: BORDER,
    fontFamily: 'OpenSans-Bold, System',
    fontWeight: '700',
    left: 15,
    maxWidth: 'none', // the parent may be narrower than the badge
    overflow: 'hidden',
    position: 'absolute',
    textAlign: 'center',
    top: -1,
    transitionDuration: `${FADE_MS}ms`,
    transitionProperty: 'opacity, transform',
    width: 'max-content',
  },
  appears: {
    animationDuration: movementTime(FADE_MS),
    animationKeyframes: { from: { opacity: 0, transform: 'scale(0.5)' } },
  },
  hidden: { opacity: 0, transform: 'scale(0.5)' },
  number: { paddingHorizontal: 5 },
  manyNumbers: { paddingLeft: 4, paddingRight: 3 },
});
