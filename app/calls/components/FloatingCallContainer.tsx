import { of } from 'rxjs';
import { useServerUrl } from '@/hooks/server_context';
import { useOnDemand } from '@/hooks/use_on_demand';
import { withObservables } from '@/hooks/with_observables';
import { OnDemand } from '@/utils/async/on_demand';
import type { CallBarsProps } from './CallBars';
import { observeCallStateInChannel } from './observers';

type Props = Pick<CallBarsProps, 'channelId'>;

const bars = new OnDemand('The bars of calls', () => import('./CallBars'));

/**
 * Lays the bars of calls over its parent. With a `channelId` that is the list of posts in a channel or thread. Without
 * one it is the list of channels, where only incoming calls are shown. Loads the bars when there is a call.
 */
export const FloatingCallContainer = (props: Props) => <ObservedBars {...props} serverUrl={useServerUrl()} />;

function BarsOnDemand(props: CallBarsProps) {
  const isNeeded = props.showJoinCallBanner || props.isInACall || props.showIncomingCalls;
  const code = useOnDemand(isNeeded ? bars : undefined);
  return code ? <code.CallBars {...props} /> : null;
}

const ObservedBars = withObservables(
  ['serverUrl', 'channelId'],
  ({ serverUrl, channelId }: Props & { serverUrl: string }) => {
    const shown = observeCallStateInChannel(serverUrl, of(channelId ?? ''));
    return channelId ? shown : { ...shown, isInACall: of(false) };
  },
)(BarsOnDemand);
