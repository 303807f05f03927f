import type { ReactNode } from 'react';
import { useTheme } from '@/theme/theme_context';

/** A drawing of two messages with a badge. `children` is the badge's sign, drawn around 0, 0 and about 16 wide. */
export function BadgedMessages({ children }: { children: ReactNode }) {
  const { buttonBg, buttonColor, centerChannelBg, centerChannelColor: ink } = useTheme();
  const behind = 'M7 1h56a6 6 0 0 1 6 6v28a6 6 0 0 1-6 6H22L11 52V41H7a6 6 0 0 1-6-6V7a6 6 0 0 1 6-6z';
  const before = 'M27 35h54a6 6 0 0 1 6 6v28a6 6 0 0 1-6 6h-4v11L66 75H27a6 6 0 0 1-6-6V41a6 6 0 0 1 6-6z';
  return (
    <svg aria-hidden width={97} height={87} viewBox="0 0 97 87" fill="none">
      <g stroke={ink} strokeLinecap="round" strokeLinejoin="round" strokeWidth={1.5}>
        <path d={behind} fill={buttonBg} fillOpacity={0.12} strokeOpacity={0.8} />
        <circle cx={16} cy={17} r={7} fill={ink} fillOpacity={0.32} stroke="none" />
        <path d="M29 13h30M29 21h20" strokeOpacity={0.48} />
        <path d={before} fill={centerChannelBg} strokeOpacity={0.8} />
        <circle cx={36} cy={55} r={7} fill={buttonBg} fillOpacity={0.56} stroke="none" />
        <path d="M49 52h22M49 60h29" strokeOpacity={0.48} />
        <g transform="translate(81 33)" stroke={buttonColor}>
          <circle r={15} fill={buttonBg} stroke={centerChannelBg} strokeWidth={2} />
          {children}
        </g>
      </g>
    </svg>
  );
}
