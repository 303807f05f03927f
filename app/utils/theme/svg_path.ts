/** A rectangle, by the positions of its edges. */
export interface Bounds {
  startX: number;
  startY: number;
  endX: number;
  endY: number;
}

/** The path of a rectangle with a hole, which is another rectangle with round corners. */
export function constructRectangularPathWithBorderRadius(outer: Bounds, inner: Bounds, radius = 0): string {
  const { startX: left, startY: top, endX: right, endY: bottom } = inner;
  return [
    svgM(outer.startX, outer.startY),
    svgL(outer.startX, outer.endY),
    svgL(outer.endX, outer.endY),
    svgL(outer.endX, outer.startY),
    z,
    svgM(left, top + radius),
    svgL(left, bottom - radius),
    svgArc(left + radius, bottom, radius),
    svgL(right - radius, bottom),
    svgArc(right, bottom - radius, radius),
    svgL(right, top + radius),
    svgArc(right - radius, top, radius),
    svgL(left + radius, top),
    svgArc(left, top + radius, radius),
  ].join(' ');
}

export const svgM = (x: number, y: number) => `M ${x} ${y}`;

export const svgL = (x: number, y: number) => `L ${x} ${y}`;

export const svgArc = (x: number, y: number, radius: number) => `A ${radius},${radius} 0 0 0 ${x},${y}`;

export const z = 'z';
