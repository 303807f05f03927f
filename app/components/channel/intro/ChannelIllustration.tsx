import { useTheme } from '@/theme/theme_context';

const FIRST = 'M9 1h76a8 8 0 0 1 8 8v38a8 8 0 0 1-8 8H30L15 70V55H9a8 8 0 0 1-8-8V9a8 8 0 0 1 8-8z';
const SECOND = 'M59 34h62a8 8 0 0 1 8 8v27a8 8 0 0 1-8 8h-4v14l-14-14H59a8 8 0 0 1-8-8V42a8 8 0 0 1 8-8z';

const BADGES = {
  globe: 'M44 72a10 10 0 1 0 0 20a10 10 0 1 0 0-20c-6 5-6 15 0 20c6-5 6-15 0-20M34 82h20',
  lock: 'M37 80h14v11H37zM39.5 80v-3a4.5 4.5 0 0 1 9 0v3M44 84v3',
};

/** A drawing of two messages. `badge` shows who may read them. */
export function ChannelIllustration({ badge }: { badge?: keyof typeof BADGES }) {
  const { buttonBg, buttonColor, centerChannelBg, centerChannelColor: ink } = useTheme();
  const height = badge ? 102 : 92;
  return (
    <svg aria-hidden width={130} height={height} viewBox={`0 0 130 ${height}`} fill="none">
      <g stroke={ink} strokeLinecap="round" strokeLinejoin="round" strokeWidth={1.5}>
        <path d={FIRST} fill={buttonBg} fillOpacity={0.12} strokeOpacity={0.8} />
        <path d="M16 16h52M16 25h62M16 34h24" strokeOpacity={0.48} />
        <path d={SECOND} fill={centerChannelBg} strokeOpacity={0.8} />
        {[74, 90, 106].map((x) => (
          <circle key={x} cx={x} cy={55.5} r={4} fill={ink} fillOpacity={0.32} stroke="none" />
        ))}
        {badge && (
          <>
            <circle cx={44} cy={82} r={18.5} fill={buttonBg} stroke={centerChannelBg} strokeWidth={3} />
            <path d={BADGES[badge]} stroke={buttonColor} />
          </>
        )}
      </g>
    </svg>
  );
}
