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

/** Options that change the channel for good or end the user's membership. A row hides if the user may not use it. */
export const DestructiveOptions = ({ channelId, componentId, type }: Props) => (
  <>
    {type === General.OPEN_CHANNEL && <ConvertPrivate channelId={channelId} />}
    <LeaveChannelLabel channelId={channelId} isOptionItem />
    {!isTypeDMorGM(type) && <Archive channelId={channelId} componentId={componentId} type={type} />}
  </>
);
