/*
 * Draws a decorative picture from back to front, so the order of the elements decides what covers
 * what. The body lies inside the disc and is cut off at its edge, while the head comes after it,
 * because the hair reaches up to y 38 and the disc only to 48. The card's shadow is inside the
 * disc too and thus ends there, although the card itself goes on to the right. Clothes, disc and
 * outlines follow the theme; skin, hair, card and reactions have fixed colours.
 */
import type { Theme } from '@/constants/preferences';
import { FramedDisc } from './FramedDisc';

/**
 * The face is painted over a darker neck that begins at y 108, and so covers it down to the chin
 * at 116.
 */
const SKIN = '#cc8f00';
/**
 * Must be painted after the face, since the fringe lies on the forehead.
 */
const HAIR = '#4a2407';
/**
 * Is shared by the three reactions. Each is drawn near its own origin and then moved into place by
 * its group, so it can be shifted by changing `translate` alone: the round face with its centre at
 * 16, 16 ends up at 22, 30.
 */
const AMBER = '#ffbc1f';

/** A person in a call, with the reactions of others. */
export const CallsSvg = ({ theme }: { theme: Theme }) => (
  <svg aria-hidden width={284} height={191} viewBox="0 0 284 191" fill="none">
    <FramedDisc cx={112} cy={118} r={70} theme={theme}>
      <path d="M58 196c0-40 12-62 38-66h34c26 4 38 26 38 66z" fill={theme.buttonBg} />
      <path d="M76 190v-30M148 190v-30" stroke="#000" strokeOpacity={0.16} strokeLinecap="round" strokeWidth={3} />
      <rect x={140} y={104} width={120} height={54} rx={8} fill="#000" fillOpacity={0.16} />
    </FramedDisc>
    <path d="M102 108h22v22c0 12-22 12-22 0z" fill="#a37200" />
    <path d="M92 72c0-16 9-24 21-24s21 8 21 24v18c0 16-9 26-21 26S92 106 92 90z" fill={SKIN} />
    <path
      d="M89 80c-6-26 4-42 24-42 12 0 16 4 18 7 9 3 10 18 6 33-4-4-5-10-5-16-12 2-22 0-30-5-2 10-6 18-13 23z"
      fill={HAIR}
    />
    <g fill="#6f370b">
      <circle cx={105} cy={80} r={2} />
      <circle cx={122} cy={80} r={2} />
    </g>
    <path d="M108 97c3 4 8 4 11 0" stroke="#6f370b" strokeLinecap="round" strokeWidth={2} />

    <rect
      x={146.5}
      y={96.5}
      width={134}
      height={54}
      rx={8}
      fill="#fff"
      stroke={theme.centerChannelColor}
      strokeOpacity={0.16}
    />
    <circle cx={172} cy={123.5} r={15} fill="#30916b" />
    <path d="M166 117c-1 8 5 14 13 13l1-4-4-2-2 2c-3-1-4-3-5-5l2-2-2-4z" fill="#fff" />
    <g strokeLinecap="round" strokeWidth={5} stroke="#3f4350">
      <path d="M198 116h62" />
      <path d="M198 131h40" strokeOpacity={0.48} />
    </g>

    <g opacity={0.8} transform="translate(20 62) rotate(-12)">
      <path d="M13 24C4 17 0 12 0 7a7 7 0 0 1 13-3.500A7 7 0 0 1 26 7c0 5-4 10-13 17z" fill={AMBER} />
      <path d="M4.500 7A3 3 0 0 1 7 4" stroke="#ffd470" strokeLinecap="round" strokeWidth={2} />
    </g>
    <g transform="translate(6 14)" fill={AMBER}>
      <circle cx={16} cy={16} r={16} />
      <g fill="#6f370b">
        <circle cx={10.5} cy={12} r={2} />
        <circle cx={21.5} cy={12} r={2} />
        <path d="M7 18h18a9 9 0 0 1-18 0z" />
      </g>
      <path d="M9 18h14v3H9z" fill="#fff" />
    </g>
    <g transform="translate(44 8)">
      <g fill={AMBER} stroke="#cc8f00" strokeLinejoin="round">
        <path d="M9 30 2 22c-3-5 1-7 3-5l3 3V9c0-3 4-3 4 0V6c0-3 4-3 4 0v16c0 4-2 7-7 8z" />
        <path d="M23 30l7-8c3-5-1-7-3-5l-3 3V9c0-3-4-3-4 0V6c0-3-4-3-4 0v16c0 4 2 7 7 8z" />
      </g>
      <path d="M5 4 2 0M16-2v-5M27 4l3-4" stroke={theme.centerChannelColor} strokeLinecap="round" strokeWidth={1.5} />
    </g>
  </svg>
);
