/*
 * Draws a decorative picture in the colours of the current theme, which it reads itself instead of
 * getting them as a property. The page, the lens and the band behind them are first filled with
 * the opaque background colour, so what lies below doesn't show through. The lens also hides the
 * start of its handle, which is painted before it.
 */
import { useTheme } from '@/theme/theme_context';

/** A document and a magnifying glass. */
export function SearchFilesIllustration() {
  // Lines and shades use `ink` at several opacities instead of separate greys, so they suit light
  // and dark themes. The coloured sector of the chart runs from the top at 62, 43 to 75, 65.5, a
  // third of the circle.
  const { buttonBg, centerChannelBg, centerChannelColor: ink } = useTheme();
  return (
    <svg
      aria-hidden
      width={132}
      height={108}
      viewBox="0 0 132 108"
      fill="none"
      strokeLinecap="round"
      style={{ minHeight: 0 }}
    >
      <rect x={2} y={34} width={112} height={50} rx={8} fill={centerChannelBg} />
      <rect x={2} y={34} width={112} height={50} rx={8} fill={buttonBg} fillOpacity={0.12} />
      <rect x={40} y={8} width={60} height={80} rx={4} fill={buttonBg} />

      <g stroke={ink} strokeWidth={1.5}>
        <rect x={32} y={16} width={60} height={84} rx={4} fill={centerChannelBg} />
        <path d="M32 16h60v84H32z" strokeOpacity={0} />
        <path d="M42 28h26M42 35h18" strokeOpacity={0.8} />
        <path d="M42 82h40M42 89h28" strokeOpacity={0.48} />
        <path d="M32 58H14M92 70h22" strokeOpacity={0.32} />
      </g>
      <circle cx={11} cy={58} r={3} fill={ink} fillOpacity={0.48} />
      <circle cx={117} cy={70} r={3} fill={ink} fillOpacity={0.48} />

      <circle cx={62} cy={58} r={15} fill={ink} fillOpacity={0.32} />
      <path d="M62 58V43a15 15 0 0 1 13 22.500z" fill={buttonBg} />

      <path d="M113 41l12 13" stroke={ink} strokeOpacity={0.48} strokeWidth={6} />
      <circle cx={103} cy={29} r={16} fill={centerChannelBg} />
      <circle cx={103} cy={29} r={16} stroke={ink} strokeOpacity={0.8} strokeWidth={2.5} />
      <path d="M96 26h14M96 32h9" stroke={ink} strokeOpacity={0.48} strokeWidth={2} />
    </svg>
  );
}
