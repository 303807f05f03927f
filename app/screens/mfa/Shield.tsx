/*
 * Draws a decorative shield with a check mark, hidden from screen readers, whose size and other
 * attributes can be overridden through props.
 */
import type { SVGProps } from 'react';

/**
 * The rim is what `INSIDE`, painted on top, leaves uncovered.
 */
const OUTLINE = 'M51 0c14 10 32 16 51 16v42c0 30-19 52-51 65C19 110 0 88 0 58V16C19 16 37 10 51 0z';
const INSIDE = 'M51 12c12 8 26 13 41 14v32c0 25-15 43-41 54C25 101 10 83 10 58V26c15-1 29-6 41-14z';

export const Shield = (props: SVGProps<SVGSVGElement>) => (
  <svg aria-hidden width={102} height={123} fill="none" {...props}>
    <path d={OUTLINE} fill="#CC8F00" />
    <path d={INSIDE} fill="#FFBC1F" />
    <path d="M51 12c12 8 26 13 41 14v32q0 2-.2 4H51zM51 62v50C26 101.500 11 84.500 10.200 62z" fill="#FFD470" />
    <path d="M28 61l17 17 31-33" stroke="#6F370B" strokeWidth={10} strokeLinecap="round" strokeLinejoin="round" />
  </svg>
);
