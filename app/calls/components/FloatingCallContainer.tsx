import { of } from 'rxjs';
import { useServerUrl } from '@/hooks/server_context';
import { useOnDemand } from '@/hooks/use_on_demand';
import { withObservables } from '@/hooks/with_observables';
import { OnDemand } from '@/utils/async/on_demand';
import type { CallBarsProps } from './CallBars';
import { useCallPlace } from './call_places';
import { observeCallStateInChannel } from './observers';

type Props = Pick<CallBarsProps, 'channelId'>;

const bars = new OnDemand('The bars of calls', () => import('./CallBars'));

/**
 * Shows the bars of calls: of this device's call, so that nobody is heard unseen, and of incoming ones. With a
 * `channelId` they lie over its posts, otherwise below the component before. Loads the bars when there is a call.
 */
export function FloatingCallContainer(props: Props) {
  useCallPlace();
  return <ObservedBars {...props} serverUrl={useServerUrl()} />;
}

function BarsOnDemand(props: CallBarsProps) {
  const isNeeded = props.showJoinCallBanner || props.isInACall || props.showIncomingCalls;
  const code = useOnDemand(isNeeded ? bars : undefined);
  return code ? <code.CallBars {...props} /> : null;
}

const ObservedBars = withObservables(
  ['serverUrl', 'channelId'],
  ({ serverUrl, channelId = '' }: Props & { serverUrl: string }) => observeCallStateInChannel(serverUrl, of(channelId)),
)(BarsOnDemand);
