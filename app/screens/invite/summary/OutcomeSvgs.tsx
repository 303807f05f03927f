/**
 * Colours and pictures for the three outcomes of sending; the pictures are hidden from screen
 * readers.
 */
export const SENT_COLOR = '#3db887';
export const NOT_SENT_COLOR = '#d24b4e';
export const IN_DOUBT_COLOR = '#ffbc1f';

/**
 * Without `fill: 'none'` the open paths would be filled with black, the default of SVG.
 */
const LINE = { fill: 'none', strokeLinecap: 'round', strokeLinejoin: 'round' } as const;

/**
 * The dot is a stroke of length 0.1, which the round ends widen to about 5.
 */
export const AlertSvgComponent = () => (
  <svg aria-hidden="true" width={55} height={55} viewBox="0 0 55 55">
    <path d="M27.5 7 51 48H4z" fill={IN_DOUBT_COLOR} stroke={IN_DOUBT_COLOR} strokeLinejoin="round" strokeWidth={7} />
    <path {...LINE} d="M27.5 20v13m0 8.5v.1" stroke="#2d3039" strokeWidth={5} />
  </svg>
);

export const ErrorSvgComponent = () => (
  <svg aria-hidden="true" width={46} height={45} viewBox="0 0 46 45">
    <path {...LINE} d="m6 5.5 34 34m0-34-34 34" stroke={NOT_SENT_COLOR} strokeWidth={8} />
  </svg>
);

export const SuccessSvgComponent = () => (
  <svg aria-hidden="true" width={46} height={47} viewBox="0 0 46 47">
    <path {...LINE} d="m4 26 13 13L42 9" stroke={SENT_COLOR} strokeWidth={8} />
  </svg>
);
