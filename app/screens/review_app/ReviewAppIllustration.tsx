/*
 * Draws the review prompt's picture as inline SVG in a box of 222 by 205 units. Later shapes cover
 * earlier ones, so their order matters: the phone, the limbs, the body and head, then three tiles
 * with their symbols. The tiles are 46 high and start at 22, 78 and 134, which leaves gaps of 10.
 * The symbols have coordinates of their own, so moving a tile means moving its symbol too.
 */
import type { Theme } from '@/constants/preferences';

const GOLD = '#ffbc1f';
const SKIN = '#c98a5e';
/**
 * Stays the same in each theme, as do the other constants here.
 */
const DARK = '#2d3039';
/**
 * Arms and body share it, so the body, drawn over the ends of the arms, joins them without a seam.
 */
const JACKET = '#e8703a';

/** A drawing of a cheering person on a phone's screen, with a star, a smile and a thumb. */
export const ReviewAppIllustration = ({
  theme: { buttonBg, centerChannelBg, centerChannelColor },
}: {
  /**
   * `centerChannelBg` paints both the phone's screen and the shirt, so the shirt gets a thin layer
   * of `centerChannelColor` to stand out.
   */
  theme: Theme;
}) => (
  <svg aria-hidden width={222} height={205} viewBox="0 0 222 205" fill="none" style={{ flexShrink: 0 }}>
    <ellipse cx={111} cy={198} rx={84} ry={5} fill="#000" fillOpacity={0.08} />
    <rect x={28} y={6} width={106} height={190} rx={16} fill={DARK} />
    <rect x={34} y={12} width={94} height={178} rx={11} fill={centerChannelBg} />
    <rect x={68} y={17} width={26} height={6} rx={3} fill={DARK} />

    <g strokeLinecap="round" strokeLinejoin="round">
      <path d="M74 126l-4 46M88 126l4 46" stroke={buttonBg} strokeWidth={12} />
      <path d="M71 179h-9M91 179h9" stroke={DARK} strokeWidth={7} />
      <path d="M68 88L54 76l-4-18M94 88l14-12 4-18" stroke={JACKET} strokeWidth={10} />
    </g>
    <circle cx={49} cy={51} r={5.5} fill={SKIN} />
    <circle cx={113} cy={51} r={5.5} fill={SKIN} />
    <rect x={65} y={81} width={32} height={47} rx={8} fill={JACKET} />
    <path d="M75 81h12v47H75z" fill={centerChannelBg} />
    <path d="M75 81h12v47H75z" fill={centerChannelColor} fillOpacity={0.12} />
    <circle cx={81} cy={66} r={13} fill={SKIN} />
    <path d="M67 66a14 14 0 0 1 28 0c-5-1-9-3-12-7-4 4-10 6-16 7z" fill="#5b3a29" />
    <path d="M76 70h10a5 5 0 0 1-10 0z" fill="#fff" />

    {[22, 78, 134].map((y) => (
      <rect key={y} x={148} y={y} width={46} height={46} rx={8} fill={centerChannelColor} fillOpacity={0.08} />
    ))}
    <path d="M171 30l4.6 9.6 10.4 1.4-7.6 7.3 1.9 10.4-9.3-5-9.3 5 1.9-10.4-7.6-7.3 10.4-1.4z" fill={GOLD} />
    <circle cx={171} cy={101} r={14} fill={GOLD} />
    <path d="M166 96v2M176 96v2M164 104a8 8 0 0 0 14 0" stroke={DARK} strokeLinecap="round" strokeWidth={2.2} />
    <rect x={157} y={154} width={6} height={16} rx={1.5} fill={buttonBg} />
    <path d="M165 155l6-12c4 0 5 3 4 6l-1 4h8c3 0 4 2 3 5l-2 9c-1 2-2 3-4 3h-14z" fill={GOLD} />
  </svg>
);
