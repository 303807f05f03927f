import { SpeechBubble } from '@/components/illustrations/SpeechBubble';
import type { Theme } from '@/constants/preferences';
import { changeOpacity } from '@/utils/theme/color';

/** A drawing of a message with a warning sign. */
export function NotViewableIllustration({ theme: { centerChannelBg, centerChannelColor } }: { theme: Theme }) {
  const colors = {
    fill: '#1c58d9',
    shade: changeOpacity(centerChannelColor, 0.16),
    light: changeOpacity(centerChannelBg, 0.16),
  };
  return (
    <svg aria-hidden width={180} height={157} viewBox="0 0 180 157" fill="none" strokeLinecap="round">
      <ellipse cx={84} cy={150} rx={60} ry={6} fill={centerChannelColor} fillOpacity={0.06} />
      <SpeechBubble x={20} y={32} width={126} dots={centerChannelBg} colors={colors} isMirrored />
      <path d="M144 9l27 47h-54z" fill="#ffbc1f" stroke="#ffbc1f" strokeLinejoin="round" strokeWidth={10} />
      <path d="M144 23v16M144 50v.1" stroke="#2d3039" strokeWidth={6} />
    </svg>
  );
}
