import { type ReactNode, useEffect, useEffectEvent, useId, useState } from 'react';
import { StyleSheet } from 'react-native';
import { BehaviorSubject } from 'rxjs';
import { TOAST_HEIGHT, Toast } from '@/components/Toast';
import { GALLERY_FOOTER_HEIGHT } from '@/constants/gallery';
import type { GlyphName } from '@/constants/glyphs';
import { useSafeAreaInsets } from '@/hooks/device';

interface Props {
  /** Undefined until there is something to show. When it becomes false, the toast fades out and `onGone` is called. */
  visible: boolean | undefined;
  tone: keyof typeof BACKGROUNDS;
  /** Whether to stay above the gallery's footer. */
  galleryView: boolean;
  iconName?: GlyphName;
  message?: string;
  children?: ReactNode;
  onGone: () => void;
}

const BACKGROUNDS = { busy: '#3F4350', done: '#3DB887', failed: '#D24B4E' };
const GAP = 8;
const FADE_MS = 300;
const GONE_MS = FADE_MS + 50;

/** A toast about an action on a file. Its colours don't depend on the theme. */
export function FileToast({ visible, tone, galleryView, onGone, ...content }: Props) {
  const floor = useSafeAreaInsets().bottom + (galleryView ? GALLERY_FOOTER_HEIGHT : 0) + GAP;
  const bottom = floor + useOlderToasts() * (TOAST_HEIGHT + GAP);
  const gone = useEffectEvent(onGone);
  useEffect(() => {
    if (visible !== false) return;
    const timer = setTimeout(gone, GONE_MS);
    return () => clearTimeout(timer);
  }, [visible]);
  return (
    <Toast
      {...content}
      animatedStyle={[styles.layer, { bottom, opacity: visible ? 1 : 0 }]}
      style={[{ backgroundColor: BACKGROUNDS[tone] }, !visible && styles.untouchable]}
      textStyle={styles.text}
    />
  );
}

/** The ids of the toasts on screen, oldest first. */
const toasts = new BehaviorSubject<readonly string[]>([]);

/** How many toasts are below this one. The gallery's footer and its page may each show one. */
function useOlderToasts() {
  const id = useId();
  const [count, setCount] = useState(toasts.value.length);
  useEffect(() => {
    toasts.next([...toasts.value, id]);
    const subscription = toasts.subscribe((ids) => setCount(ids.indexOf(id)));
    return () => {
      subscription.unsubscribe();
      toasts.next(toasts.value.filter((other) => other !== id));
    };
  }, [id]);
  return count;
}

const styles = StyleSheet.create({
  layer: { position: 'absolute', transitionDuration: `${FADE_MS}ms`, transitionProperty: 'opacity, bottom' },
  untouchable: { pointerEvents: 'none' },
  text: { color: '#fff' },
});
