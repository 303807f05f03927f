import { useIntl } from 'react-intl';
import { ComingSoon } from '@/components/ComingSoon';
import { t } from '@/i18n/messages';

interface Props {
  componentId: string;
  /** Stands beside the channel list. */
  isTabletView?: boolean;
}

export function GlobalThreads({ componentId, isTabletView }: Props) {
  const { formatMessage } = useIntl();
  return (
    <ComingSoon
      title={formatMessage({ id: t('threads'), defaultMessage: 'Threads' })}
      text={{ id: t('global_threads.not_here_yet'), defaultMessage: 'Threads aren’t here yet.' }}
      glyph="message-text-outline"
      componentId={isTabletView ? undefined : componentId}
    />
  );
}
