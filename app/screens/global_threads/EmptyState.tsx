/*
 * Says that there are no threads to show, in words that depend on whether the list was limited to
 * unread ones. `EmptyNotice` gets the title, the text and a drawing, which takes its colours from
 * the theme.
 */
import { EmptyNotice } from '@/components/EmptyNotice';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';

const NO_UNREADS = {
  title: { id: t('global_threads.emptyUnreads.title'), defaultMessage: 'No unread threads' },
  text: { id: t('global_threads.emptyUnreads.message'), defaultMessage: "Looks like you're all caught up." },
};
const NO_THREADS = {
  title: { id: t('global_threads.emptyThreads.title'), defaultMessage: 'No followed threads yet' },
  text: {
    id: t('global_threads.emptyThreads.message'),
    defaultMessage:
      'Any threads you are mentioned in or have participated in will show here along with any threads you have followed.',
  },
};

export const EmptyState = ({ isUnreads }: { isUnreads: boolean }) => (
  <EmptyNotice {...(isUnreads ? NO_UNREADS : NO_THREADS)} drawing={<EmptyStateIllustration />} />
);

/** A drawing of a message and a reply. */
function EmptyStateIllustration() {
  const { buttonBg, centerChannelBg, centerChannelColor: ink } = useTheme();
  // The reply is drawn after the message and filled with the background colour, so it covers the
  // corner where they overlap, from 38 to 93 across and 42 to 51 down.
  const answer = 'M45 42h72a7 7 0 0 1 7 7v26a7 7 0 0 1-7 7h-5v14L98 82H45a7 7 0 0 1-7-7V49a7 7 0 0 1 7-7z';
  // Hidden from screen readers, as the notice has its own words. The view box leaves room for half
  // the outline's width: the reply reaches 124 across, and 124 + 0.75 still fits into 125.
  return (
    <svg aria-hidden width={125} height={97} viewBox="0 0 125 97" fill="none" strokeLinecap="round">
      <g stroke={ink} strokeLinejoin="round" strokeWidth={1.5}>
        <path
          d="M8 1h78a7 7 0 0 1 7 7v36a7 7 0 0 1-7 7H27L13 65V51H8a7 7 0 0 1-7-7V8a7 7 0 0 1 7-7z"
          fill={buttonBg}
          fillOpacity={0.12}
          strokeOpacity={0.8}
        />
        <circle cx={20} cy={22} r={9} fill={ink} fillOpacity={0.32} stroke="none" />
        <path d="M37 15h40M37 23h28M37 31h35" strokeOpacity={0.48} />
        <path d={answer} fill={centerChannelBg} strokeOpacity={0.8} />
        <circle cx={54} cy={62} r={7} fill={buttonBg} fillOpacity={0.56} stroke="none" />
        <path d="M69 58h42M69 66h26" strokeOpacity={0.48} />
      </g>
    </svg>
  );
}
