/*
 * Draws a decorative picture in which the figure is built from thick lines with round ends,
 * layered from back to front. Bare limbs come first, and wider strokes for trousers and sleeves
 * then cover their upper parts. The surrounding group supplies the round line ends, also to the
 * shirt, which is a component of its own because it is painted twice.
 */
import type { Theme } from '@/constants/preferences';
import { SpeechBubble } from './SpeechBubble';

/**
 * Arms and lower legs use this as a stroke colour, the head as a fill.
 */
const SKIN = '#ad831f';
/**
 * The long strand is painted before the body, so it hangs behind the shoulder; the rest comes
 * after the head and covers it.
 */
const HAIR = '#4a2407';
/**
 * Colours only the mirrored bubble, as the other one is given no `colors`. The shoes repeat the
 * value of `fill` as a literal, so a change here doesn't reach them.
 */
const BLUE = { fill: '#1c58d9', shade: '#174ab5', light: '#4a7ce8' };

/** A happy person with two new messages. */
export const ChatSvg = ({ theme }: { theme: Theme }) => (
  <svg aria-hidden width={263} height={212} viewBox="0 0 263 212" fill="none">
    <SpeechBubble x={22} y={66} width={104} dots={theme.centerChannelBg} colors={BLUE} isMirrored />
    <SpeechBubble x={56} y={8} width={92} dots={theme.centerChannelBg} />

    <g strokeLinecap="round" strokeLinejoin="round">
      <path d="M196 38c-14 4-20 16-19 29 0 8-4 12-9 14 11 4 23-1 25-12 1-8 3-14 8-18z" fill={HAIR} />
      <g stroke={SKIN} strokeWidth={8}>
        <path d="M190 74 168 60l-6-28M218 74l20-18 2-30" />
        <path d="M176 168l-14 18M229 170l2 20" />
      </g>
      <g stroke={theme.buttonBg} strokeWidth={19}>
        <path d="M199 124 190 150l-12 14M207 124l18 24 3 18" />
      </g>
      <path d="M156 183l11 9-3 5-19-9c2-5 7-7 11-5zM226 190h10l11 9v3h-21z" fill="#1c58d9" />

      <path d="M203 60v14" stroke="#8b6918" strokeWidth={9} />
      <Shirt color={theme.centerChannelBg} />
      <g opacity={0.08}>
        <Shirt color={theme.centerChannelColor} />
      </g>
      <path d="M192 90h25l3 42h-32z" fill={theme.buttonBg} />
      <path d="M194 92l-2-23M215 92l2-23" stroke={theme.buttonBg} strokeWidth={4} />
      <path d="M198 100h13v8c0 4-13 4-13 0z" stroke="#2d3039" strokeDasharray="2 2" strokeWidth={0.8} />
      <g fill="#ffbc1f">
        <circle cx={194} cy={92} r={2} />
        <circle cx={215} cy={92} r={2} />
      </g>

      <circle cx={205} cy={47} r={14} fill={SKIN} />
      <path d="M190 50c-2-14 6-21 16-20 8 0 13 5 13 11-8 1-14-1-18-4 0 6-4 11-11 13z" fill={HAIR} />
      <path d="M207 53c2 3 6 3 8 0" stroke={HAIR} strokeWidth={1.5} />
    </g>
    <ellipse cx={198} cy={205} rx={54} ry={4} fill="#000" fillOpacity={0.12} />
  </svg>
);

/**
 * Is painted first in the background colour and then in the text colour inside a group with an
 * opacity of 0.08, which gives a light tint in any theme. The opacity belongs to the group because
 * body and sleeves overlap: applied to each path, it would count twice there and show a seam.
 */
const Shirt = ({ color }: { color: string }) => (
  <>
    <path d="M193 68h22c6 0 9 4 8 9l-5 46h-27l-7-46c-1-5 3-9 9-9z" fill={color} />
    <path d="M190 75l-15-10M218 75l13-11" stroke={color} strokeWidth={13} />
  </>
);
