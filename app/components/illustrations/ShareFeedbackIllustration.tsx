/*
 * Draws a speech bubble over a faint shadow, with dots in the channel's background colour so that
 * they look cut out.
 */
import type { Theme } from '@/constants/preferences';
import { SpeechBubble } from './SpeechBubble';

export const ShareFeedbackIllustration = ({ theme }: { theme: Theme }) => (
  <svg aria-hidden width={172} height={172} viewBox="0 0 172 172" fill="none">
    <SpeechBubble x={22} y={22} width={128} dots={theme.centerChannelBg} />
    <ellipse cx={86} cy={152} rx={52} ry={5} fill="#000" fillOpacity={0.08} />
  </svg>
);
