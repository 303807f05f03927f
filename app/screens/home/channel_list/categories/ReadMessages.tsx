/*
 * Draws a fixed picture as inline SVG, hidden from screen readers. The bubble behind has colours
 * of its own, while the front one takes them from the theme. SVG paints in document order, so the
 * front bubble must come later to cover the corner where the two overlap.
 */
import { useTheme } from '@/theme/theme_context';

/**
 * The x, y and width of each text line. The y is also the React key, so it must differ within the
 * array.
 */
const BEHIND = [
  [62, 22, 48],
  [62, 31, 42],
  [62, 40, 48],
  [62, 49, 30],
] as const;
/**
 * The same with an opacity added. The first two lines start at 32 to clear the circle, which ends
 * at 20 + 8 = 28.
 */
const IN_FRONT = [
  [32, 49, 34, 0.64],
  [32, 56, 24, 0.56],
  [14, 65, 56, 0.64],
  [14, 72, 50, 0.56],
  [14, 79, 54, 0.6],
  [14, 86, 32, 0.56],
] as const;

/** A drawing of two speech bubbles, with a check mark on the front one. */
export function ReadMessages() {
  const { onlineIndicator, sidebarBg, sidebarText } = useTheme();
  return (
    <svg aria-hidden width={125} height={97} viewBox="0 0 125 97" fill="none">
      <rect x={6} y={10} width={26} height={26} rx={3} fill={sidebarText} fillOpacity={0.08} />
      <rect x={62} y={70} width={63} height={9} rx={4.5} fill={sidebarText} fillOpacity={0.08} />

      <path
        d="M54 4h62a6 6 0 0 1 6 6v50a6 6 0 0 1-6 6h-3v11L101 66H54a6 6 0 0 1-6-6V10a6 6 0 0 1 6-6Z"
        fill="#32539A"
      />
      {BEHIND.map(([x, y, width]) => (
        <rect key={y} x={x} y={y} width={width} height={3} rx={1.5} fill="#FFFFFF" fillOpacity={0.4} />
      ))}
      {[103, 109, 115].map((x) => (
        <circle key={x} cx={x} cy={12} r={1.5} fill="#FFFFFF" fillOpacity={0.4} />
      ))}

      <path
        d="M8 38h66a5 5 0 0 1 5 5v42a5 5 0 0 1-5 5H24l-9 6v-6H8a5 5 0 0 1-5-5V43a5 5 0 0 1 5-5Z"
        fill={sidebarBg}
        stroke={sidebarText}
        strokeWidth={1.2}
      />
      {IN_FRONT.map(([x, y, width, opacity]) => (
        <rect key={y} x={x} y={y} width={width} height={2.5} rx={1.25} fill={sidebarText} fillOpacity={opacity} />
      ))}
      <circle cx={20} cy={52} r={8} fill={onlineIndicator} />
      <path
        d="m16.5 52 2.6 2.6 4.6-5"
        stroke={sidebarBg}
        strokeWidth={1.8}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </svg>
  );
}
