import { EmptyNotice } from '@/components/EmptyNotice';
import { t } from '@/i18n/messages';

const TITLE = { id: t('pinned_messages.empty.title'), defaultMessage: 'No pinned messages yet' };
const TEXT = {
  id: t('pinned_messages.empty.paragraph'),
  defaultMessage:
    'To pin important messages, long-press on a message and choose Pin To Channel. Pinned messages will be visible to everyone in this channel.',
};

export const NoPinnedMessages = () => <EmptyNotice drawing={<PushPin />} title={TITLE} text={TEXT} />;

const PushPin = () => (
  <svg aria-hidden width={140} height={141} viewBox="0 0 140 141" fill="none">
    <ellipse cx={66} cy={126} rx={46} ry={6} fill="#000" fillOpacity={0.08} />
    <g transform="rotate(32 70 70)">
      <path d="M66 84h8v34l-4 16-4-16z" fill="#a4a9b7" />
      <path d="M57 20h26l4 44H53z" fill="#f5ab00" />
      <path d="M57 20h26l1 12-28-5z" fill="#cc8f00" />
      <rect x={46} y={6} width={48} height={18} rx={8} fill="#ffbc1f" />
      <path d="M38 84c0-16 14-26 32-26s32 10 32 26a4 4 0 0 1-4 4H42a4 4 0 0 1-4-4z" fill="#ffbc1f" />
      <path d="M55 13h12M47 78c2-6 7-10 13-12" stroke="#ffe3a3" strokeLinecap="round" strokeWidth={3.5} />
    </g>
  </svg>
);
