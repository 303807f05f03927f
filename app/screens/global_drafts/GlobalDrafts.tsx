import { useIntl } from 'react-intl';
import { ComingSoon } from '@/components/ComingSoon';
import { t } from '@/i18n/messages';

interface Props {
  componentId: string;
  /** Stands beside the channel list. */
  isTabletView?: boolean;
}

export function GlobalDrafts({ componentId, isTabletView }: Props) {
  const { formatMessage } = useIntl();
  return (
    <ComingSoon
      title={formatMessage({ id: t('drafts'), defaultMessage: 'Drafts' })}
      text={{
        id: t('global_drafts.not_here_yet'),
        defaultMessage: 'Drafts can’t be shown here yet.',
      }}
      glyph="send-outline"
      componentId={isTabletView ? undefined : componentId}
    />
  );
}
