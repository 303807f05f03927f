/*
 * Draws three outlined cards with a magnifying glass over them, in the current theme's colours.
 * Later shapes cover earlier ones, so the filled lens comes after the cards and the handle.
 */
import { useTheme } from '@/theme/theme_context';

/**
 * Cards are 28 high and start 34 apart, which leaves gaps of 6; the last ends at 72 + 28 = 100,
 * within the height of 110. `y` is also the React key, so it must differ between cards.
 */
const CARDS = [
  { x: 12, y: 4 },
  { x: 2, y: 38 },
  { x: 12, y: 72 },
];

/** Messages under a magnifying glass. */
export function SearchIllustration() {
  const { buttonBg, centerChannelBg, centerChannelColor: ink } = useTheme();
  return (
    <svg
      aria-hidden
      width={123}
      height={110}
      viewBox="0 0 123 110"
      fill="none"
      strokeLinecap="round"
      style={{ minHeight: 0 }}
    >
      {CARDS.map(({ x, y }) => (
        <g key={y} stroke={ink} strokeWidth={1.5}>
          <rect x={x} y={y} width={84} height={28} rx={4} fill={buttonBg} fillOpacity={0.12} strokeOpacity={0.8} />
          <circle cx={x + 12} cy={y + 14} r={5} strokeOpacity={0.48} />
          <path d={`M${x + 24} ${y + 11}h40M${x + 24} ${y + 18}h28`} strokeOpacity={0.48} />
        </g>
      ))}

      <path d="M94 76l20 24" stroke={ink} strokeOpacity={0.48} strokeWidth={9} />
      <circle cx={74} cy={52} r={31} fill={centerChannelBg} />
      <circle cx={74} cy={52} r={31} stroke={ink} strokeOpacity={0.8} strokeWidth={3} />
      <circle cx={61} cy={46} r={7} fill={ink} fillOpacity={0.32} />
      <g stroke={ink} strokeWidth={2}>
        <path d="M74 43h18" strokeOpacity={0.8} />
        <path d="M74 50h12M56 61h36M60 68h22" strokeOpacity={0.48} />
      </g>
    </svg>
  );
}
