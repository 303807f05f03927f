import type { SVGProps } from 'react';

/** A finger on a dot. */
export const LongPressIllustration = (props: SVGProps<SVGSVGElement>) => (
  <svg aria-hidden width={69} height={79} viewBox="0 0 69 79" fill="none" {...props}>
    <g stroke="#8d94a3" strokeWidth={2}>
      <circle cx={31} cy={22} r={21} strokeOpacity={0.32} />
      <circle cx={31} cy={22} r={14} strokeOpacity={0.64} />
    </g>
    <circle cx={31} cy={22.5} r={8.5} fill="#8d94a3" />
    <path
      d="M25.500 24.500a5.500 5.500 0 0 1 11 0v17a5 5 0 0 1 9.500 1.500 5 5 0 0 1 9 2.500 4.500 4.500 0 0 1 8 3v9C63 69 56 77 45 77h-5c-6 0-10-2.500-13.500-7.500L14.500 54a5 5 0 0 1 7.500-6.500l3.500 3.500z"
      fill="#ffbc1f"
      stroke="#cc8f00"
      strokeLinejoin="round"
      strokeWidth={1.5}
    />
    <path d="M36.500 41.500V51M46 43v8M55 45.500V52" stroke="#cc8f00" strokeLinecap="round" strokeWidth={1.5} />
  </svg>
);
