/*
 * Fills the place of the drafts list when there is nothing in it, by handing two messages and a
 * drawing to the shared notice. The drawing takes its colours from the theme and is hidden from
 * screen readers, as the texts already say everything.
 */
import { EmptyNotice } from '@/components/EmptyNotice';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';

export const DraftEmptyComponent = () => (
  <EmptyNotice
    drawing={<DraftsIllustration />}
    title={{ id: t('drafts.empty.title'), defaultMessage: 'No drafts at the moment' }}
    text={{ id: t('drafts.empty.subtitle'), defaultMessage: 'Any message you have started will show here.' }}
  />
);

/** A drawing of a half-written message and a pencil. */
function DraftsIllustration() {
  // SVG paints in document order. The pencil comes after the bubble and has an opaque fill, so it
  // covers the lines below it.
  const { buttonBg, centerChannelBg, centerChannelColor: ink } = useTheme();
  return (
    <svg aria-hidden width={126} height={96} viewBox="0 0 126 96" fill="none">
      <g stroke={ink} strokeLinecap="round" strokeLinejoin="round" strokeOpacity={0.8} strokeWidth={1.5}>
        <path
          d="M9 17h88a8 8 0 0 1 8 8v46a8 8 0 0 1-8 8H32L16 95V79H9a8 8 0 0 1-8-8V25a8 8 0 0 1 8-8z"
          fill={buttonBg}
          fillOpacity={0.12}
        />
        <path d="M17 35h56M17 47h46M17 59h26" strokeOpacity={0.48} />
        <path d="M112 2l12 12-44 44-18 6 6-18z" fill={centerChannelBg} />
        <path d="M112 2l12 12-7 7-12-12z" fill={buttonBg} fillOpacity={0.56} />
        <path d="M68 46l12 12M74 52l37-37" />
      </g>
    </svg>
  );
}
