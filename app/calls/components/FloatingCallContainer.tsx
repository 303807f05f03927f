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
 * Lays the bars of calls over its parent: over the posts of a channel or a thread, or without a channel, and then with
 * incoming calls alone, over the list of channels. While there is no call it draws and loads nothing.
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
