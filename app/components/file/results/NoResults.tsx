/*
 * Draws the notice that stands in for an empty file list, with one of two fixed pairs of title and
 * text.
 */
import { EmptyNotice } from '@/components/EmptyNotice';
import { SearchFilesIllustration } from '@/components/illustrations/SearchFilesIllustration';
import { t } from '@/i18n/messages';

const NONE = {
  title: { id: t('channel_files.empty.title'), defaultMessage: 'No files yet' },
  text: { id: t('channel_files.empty.paragraph'), defaultMessage: 'Files posted in this channel will show here.' },
};
/**
 * Chosen when a filter is on, since the channel may still have files of other kinds. Leaving out
 * `isFilterEnabled` counts as no filter.
 */
const NONE_OF_THE_KIND = {
  title: { id: t('channel_files.noFiles.title'), defaultMessage: 'No files Found' },
  text: {
    id: t('channel_files.noFiles.paragraph'),
    defaultMessage: "This channel doesn't contain any files with the applied filters",
  },
};

/** Shown for a channel without files. */
export const NoResults = ({ isFilterEnabled }: { isFilterEnabled?: boolean }) => (
  <EmptyNotice {...(isFilterEnabled ? NONE_OF_THE_KIND : NONE)} drawing={<SearchFilesIllustration />} />
);
