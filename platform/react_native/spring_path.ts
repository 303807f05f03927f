export interface Spring {
  mass: number;
  stiffness: number;
  /** Nearer than this it rests. */
  restDisplacementThreshold: number;
}

const FRAME = 1 / 60; // seconds

/** Where a spring is at each frame from one place to another, without swinging beyond it. The speed is one a second. */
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
