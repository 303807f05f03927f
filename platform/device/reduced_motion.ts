/** The person has asked the system for less movement on screen. */
export const prefersReducedMotion = () => window.matchMedia('(prefers-reduced-motion: reduce)').matches;

/** How long something may move: `ms`, or 0 for somebody who has asked for less movement. Fades needn't ask. */
export const movementMs = (ms: number) => (prefersReducedMotion() ? 0 : ms);

/** The same as an `animationDuration`, which the browser works out. Transitions need nothing: page.css ends them all. */
export const movementTime = (ms: number) => `calc(${ms}ms * var(--movement, 1))`;
