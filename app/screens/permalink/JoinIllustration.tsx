import { FramedDisc } from '@/components/illustrations/FramedDisc';
import { SpeechBubble } from '@/components/illustrations/SpeechBubble';
import type { Theme } from '@/constants/preferences';
import { changeOpacity } from '@/utils/theme/color';

const SKIN = '#e0a670';
const HAIR = '#66320a';
const AMBER = '#ffbc1f';

/** A drawing of a person who waves to join a conversation. */
export function JoinIllustration({ theme, isLocked }: { theme: Theme; isLocked: boolean }) {
  const { buttonBg, centerChannelBg, centerChannelColor } = theme;
  const colors = {
    fill: buttonBg,
    shade: changeOpacity(centerChannelColor, 0.16),
    light: changeOpacity(centerChannelBg, 0.16),
  };
  return (
    <svg aria-hidden width={200} height={201} viewBox="0 0 210 170" fill="none" strokeLinecap="round">
      <FramedDisc cx={92} cy={104} r={62} theme={theme}>
        <path d="M52 172c0-32 8-48 30-50h24c22 2 32 18 32 50z" fill={AMBER} />
        <path d="M121 146v22" stroke="#cc8f00" strokeWidth={2} />
      </FramedDisc>
      <path d="M24 72 20 46M16 56l-7-7" stroke={SKIN} strokeWidth={7} />
      <ellipse cx={21} cy={52} rx={8} ry={12} fill={SKIN} transform="rotate(-10 21 52)" />
      <path d="M74 134 36 108 26 76" stroke={AMBER} strokeLinejoin="round" strokeWidth={18} />
      <path d="M86 108h16v15c0 9-16 9-16 0z" fill="#c98a52" />
      <rect x={76} y={66} width={36} height={48} rx={18} fill={SKIN} />
      <path d="M75 92c-7-20 2-33 19-33s26 13 19 33c-3-4-4-9-5-14-8 3-18 3-27 0-1 5-3 10-6 14z" fill={HAIR} />
      <path d="M87 90v1M101 90v1" stroke={HAIR} strokeWidth={3.5} />
      <path d="M88 101c4 4 8 4 12 0" stroke={HAIR} strokeWidth={2} />
      <SpeechBubble x={128} y={22} width={74} dots={centerChannelBg} colors={colors} isMirrored />
      <SpeechBubble x={62} y={6} width={42} dots={centerChannelBg} />
      {isLocked && <Padlock />}
    </svg>
  );
}

const Padlock = () => (
  <>
    <path d="M146 130v-12a13 13 0 0 1 26 0v12" stroke="#a4a9b7" strokeWidth={7} />
    <rect x={135} y={126} width={48} height={40} rx={6} fill="#f5ab00" />
    <circle cx={159} cy={142} r={5} fill={HAIR} />
    <path d="M159 144v10" stroke={HAIR} strokeWidth={4} />
  </>
);
