import { distinctUntilChanged, map } from 'rxjs';
import { ComingSoon } from '@/components/ComingSoon';
import { observeCurrentChannel } from '@/database/queries/channel';
import { observeCurrentChannelId } from '@/database/queries/system';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { useEndOfSwitch } from './use_end_of_switch';

interface Props {
  componentId: string;
  /** Stands beside the channel list. */
  isTabletView?: boolean;
  channelId: string;
  displayName: string;
}

function ChannelView({ componentId, isTabletView, channelId, displayName }: Props) {
  useEndOfSwitch(channelId);
  return (
    <ComingSoon
      title={displayName}
      text={{ id: t('channel.no_messages_yet'), defaultMessage: 'Messages aren’t here yet.' }}
      glyph="message-text-outline"
      componentId={isTabletView ? undefined : componentId}
    />
  );
}

/** The current channel. */
export const Channel = withObservables([], ({ database }) => ({
  channelId: observeCurrentChannelId(database),
  displayName: observeCurrentChannel(database).pipe(
    map((channel) => channel?.displayName ?? ''),
    distinctUntilChanged(),
  ),
}))(ChannelView);
