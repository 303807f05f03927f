type HapticKind =
  'impactLight' | 'impactMedium' | 'impactHeavy' | 'notificationSuccess' | 'notificationWarning' | 'selection';

/** Milliseconds of pulse and of pause, in turn. So short that they feel like a tap, not like a buzz. */
const PATTERNS: Record<HapticKind, number[]> = {
  selection: [5],
  impactLight: [10],
  impactMedium: [20],
  impactHeavy: [30],
  notificationSuccess: [10, 60, 20],
  notificationWarning: [20, 60, 20],
};

/** Nothing on an iPhone, whose browser can't, nor before the page was first touched. */
export function hapticFeedback(kind: HapticKind = 'impactLight') {
  if (globalThis.navigator?.userActivation?.hasBeenActive) navigator.vibrate?.(PATTERNS[kind]);
}
