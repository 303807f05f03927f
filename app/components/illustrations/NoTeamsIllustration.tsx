import { useId } from 'react';
import type { Theme } from '@/constants/preferences';

/**
 * Hand and forearm come last among the skin parts, so they lie over the sleeve and the face.
 */
const SKIN = '#cb8e00';
/**
 * The bun at 40, 26 lies about 51 from the disc's centre, whose radius is 52, so nearly half of it
 * is outside.
 */
const HAIR = '#1d1400';

/** A person alone, looking for others. */
export function NoTeamsIllustration({ theme }: { theme: Theme }) {
  // Keeps the clip path's ID apart from those of other pictures in the same document.
  const id = useId();
  // Is used for the visible disc and for the clip, so both have the same edge.
  const disc = { cx: 63, cy: 72, r: 52 };
  return (
    <svg aria-hidden width={126} height={126} viewBox="0 0 126 126" fill="none" strokeLinecap="round">
      <circle {...disc} fill="#e8e9ed" />
      <clipPath id={id}>
        <circle {...disc} />
      </clipPath>
      <g clipPath={`url(#${id})`}>
        <path d="M18 130c0-26 10-36 30-38h22c20 2 32 12 32 38z" fill={theme.centerChannelBg} />
        <path d="M18 130c0-26 10-36 30-38h22c20 2 32 12 32 38z" fill={theme.centerChannelColor} fillOpacity={0.12} />
        <path d="M36 112v14" stroke={HAIR} strokeOpacity={0.48} strokeWidth={1.5} />
        <path d="M88 122 80 84" stroke={theme.centerChannelBg} strokeWidth={16} />
      </g>
      <path d="M50 78h17v16c0 7-17 7-17 0z" fill="#a37200" />
      <circle cx={40} cy={26} r={9} fill={HAIR} />
      <path
        d="M42 52c0-12 7-18 17-18s17 6 17 18v12c0 12-8 20-17 20s-17-8-17-20z"
        fill={SKIN}
        transform="rotate(8 59 60)"
      />
      <path d="M40 62c-8-20 2-36 20-36 14 0 24 10 20 28-5-3-8-7-9-12-8 4-16 5-24 2 0 8-2 14-7 18z" fill={HAIR} />
      <g stroke={HAIR} strokeWidth={1.8}>
        <path d="M51 52l5-2M66 54l5 2M54 70c3-2 6-2 8 0" />
      </g>
      <g fill={HAIR}>
        <circle cx={54} cy={58} r={1.8} />
        <circle cx={68} cy={60} r={1.8} />
      </g>
      <path d="M86 104 80 78" stroke={SKIN} strokeWidth={10} />
      <path d="M72 72c2-4 6-6 10-5 4 0 6 5 4 9l-3 6h-8c-3-2-4-6-3-10z" fill={SKIN} />
      <path
        d="M106 12c0-9 13-9 13 0 0 5-6 5-6.500 10M112.500 29v.1"
        stroke={theme.centerChannelColor}
        strokeWidth={3}
      />
    </svg>
  );
}
