export interface Spring {
  mass: number;
  stiffness: number;
  /** The spring rests once it is nearer than this to its end. */
  restDisplacementThreshold: number;
}

const FRAME = 1 / 60; // seconds

/**
 * The places of a spring at each frame of its way from `from` to `to`. It never swings beyond its end. `speed` is per
 * second.
 */
export function springPath(from: number, to: number, { speed, spring }: { speed: number; spring: Spring }): number[] {
  const { mass, stiffness, restDisplacementThreshold } = spring;
  const frequency = Math.sqrt(stiffness / mass);
  const gap = from - to;
  const path = [from];
  for (let time = FRAME; ; time += FRAME) {
    const left = Math.exp(-frequency * time) * (gap + (speed + frequency * gap) * time);
    if (Math.abs(left) <= restDisplacementThreshold || left * gap <= 0) return [...path, to];
    path.push(to + left);
  }
}
