export type HapticKind =
  'impactLight' | 'impactMedium' | 'impactHeavy' | 'notificationSuccess' | 'notificationWarning' | 'selection';

/** Browsers have no haptics, only a vibration, which the app doesn't want in their place. */
export function hapticFeedback(_kind: HapticKind = 'impactLight') {}
