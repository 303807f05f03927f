interface Props {
  /** The position of the upper left corner. */
  x: number;
  y: number;
  width: number;
  /** The colour of the three dots. */
  dots: string;
  colors?: { fill: string; shade: string; light: string };
  /** Whether the tail is at the left. */
  isMirrored?: boolean;
}

const AMBER = { fill: '#ffbc1f', shade: '#cc8f00', light: '#ffd470' };
const WIDTH = 100;

/** A speech bubble with three dots. */
export function SpeechBubble({ x, y, width, dots, colors = AMBER, isMirrored = false }: Props) {
  const size = width / WIDTH;
  const place = isMirrored
    ? `translate(${x + width} ${y}) scale(${-size} ${size})`
    : `translate(${x} ${y}) scale(${size})`;
  return (
    <g transform={place}>
      <path
        d="M13 0h74a13 13 0 0 1 13 13v40a13 13 0 0 1-13 13h-2v17L67 66H13A13 13 0 0 1 0 53V13A13 13 0 0 1 13 0z"
        fill={colors.fill}
      />
      <path d="M0 24v29a13 13 0 0 0 13 13h46C28 64 5 58 0 24z" fill={colors.shade} />
      <path d="M78 8h7a7 7 0 0 1 7 7v8" stroke={colors.light} strokeLinecap="round" strokeWidth={3.5} />
      {[27, 50, 73].map((center) => (
        <circle key={center} cx={center} cy={34} r={6} fill={dots} />
      ))}
    </g>
  );
}
