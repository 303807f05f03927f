import { LeaveChannelLabel } from '@/components/channel/actions/LeaveChannelLabel';
import { General } from '@/constants';
import { isTypeDMorGM } from '@/utils/channel/channel';
import { Archive } from './Archive';
import { ConvertPrivate } from './ConvertPrivate';

interface Props {
  channelId: string;
  componentId: string;
  type: string;
}

/** What changes a channel for good, or takes the user out of it. A row hides itself from whoever may not use it. */
export const DestructiveOptions = ({ channelId, componentId, type }: Props) => (
  <>
    {type === General.OPEN_CHANNEL && <ConvertPrivate channelId={channelId} />}
    <LeaveChannelLabel channelId={channelId} isOptionItem />
    {!isTypeDMorGM(type) && <Archive channelId={channelId} componentId={componentId} type={type} />}
  </>
);
