type HapticKind =
  'impactLight' | 'impactMedium' | 'impactHeavy' | 'notificationSuccess' | 'notificationWarning' | 'selection';

/** Milliseconds of vibration and of pause, in turn. They are so short that they feel like a tap, not like a buzz. */
const PATTERNS: Record<HapticKind, number[]> = {
  selection: [5],
  impactLight: [10],
  impactMedium: [20],
  impactHeavy: [30],
  notificationSuccess: [10, 60, 20],
  notificationWarning: [20, 60, 20],
};

/** Vibrates. Does nothing on an iPhone, whose browser can't, nor before the page was first touched. */
export function hapticFeedback(kind: HapticKind = 'impactLight') {
  if (globalThis.navigator?.userActivation?.hasBeenActive) navigator.vibrate?.(PATTERNS[kind]);
}
