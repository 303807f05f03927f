/*
 * Offers a switch for calls in one channel. The wrapper combines the server's calls config, its
 * version and the user's standing into `canSwitch`, and follows the channel's present state as
 * `enabled`. The view offers the opposite of that state and requests it. It keeps no copy of the
 * state, so the label turns when the observed value does, not at the press.
 */
import { useIntl } from 'react-intl';
import { combineLatest, distinctUntilChanged, map, type Observable, of, switchMap } from 'rxjs';
import { enableChannelCalls } from '@/calls/actions/requests';
import { observeCallsConfig } from '@/calls/state/stores';
import { canEnableDisableCalls, type Standing } from '@/calls/utils/calls_switch_rule';
import { OptionItem } from '@/components/option/OptionItem';
import { OptionSeparator } from '@/components/option/OptionSeparator';
import type { Database } from '@/database/objects/database';
import { observeChannel } from '@/database/queries/channel';
import { observeConfigValue } from '@/database/queries/config';
import { observeCurrentUser, observeUserIsChannelAdmin, observeUserIsTeamAdmin } from '@/database/queries/user';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { alertFailedChange } from '@/utils/alerts';
import { isTypeDMorGM } from '@/utils/channel/channel';
import { isSystemAdmin } from '@/utils/user/user';
import { observeIsCallsEnabledInChannel } from './observers';
import { useTryCallsFunction } from './use_try_calls';

interface Props {
  serverUrl: string;
  channelId: string;
  enabled: boolean;
  canSwitch: boolean;
}

const ENABLE = { id: t('mobile.calls_enable'), defaultMessage: 'Enable calls' };
const DISABLE = { id: t('mobile.calls_disable'), defaultMessage: 'Disable calls' };

function ChannelInfoEnableCallsView({ serverUrl, channelId, enabled, canSwitch }: Props) {
  const intl = useIntl();
  // Names what a press will do, not how things are: while calls are enabled it reads "Disable
  // calls".
  const label = enabled ? DISABLE : ENABLE;
  // The result of the request goes to `alertFailedChange` with the same label as the option, which
  // ties a failure to the action tried. `postfix` is added to the label on screen only.
  const [trySwitch, postfix] = useTryCallsFunction(async () =>
    alertFailedChange(intl, await enableChannelCalls(serverUrl, channelId, { enable: !enabled }), label),
  );
  const press = usePreventDoubleTap(trySwitch);
  // Must stay below the hooks: `canSwitch` can change while this is mounted, and React needs the
  // same hooks on each render.
  if (!canSwitch) return null;
  return (
    <>
      <OptionItem type="default" action={() => press()} icon="phone" label={intl.formatMessage(label) + postfix} />
      <OptionSeparator />
    </>
  );
}

/** The option that allows or forbids calls in the channel. Only users who may change that see it. */
export const ChannelInfoEnableCalls = withObservables(
  ['serverUrl', 'channelId'],
  ({ database, serverUrl, channelId }) => ({
    enabled: observeIsCallsEnabledInChannel(database, serverUrl, of(channelId)),
    canSwitch: combineLatest([
      observeCallsConfig(serverUrl),
      observeConfigValue(database, 'Version'),
      observeStanding(database, channelId),
    ]).pipe(
      map((inputs) => canEnableDisableCalls(...inputs)),
      distinctUntilChanged(),
    ),
  }),
)(ChannelInfoEnableCallsView);

/**
 * A new channel or user record makes `switchMap` drop the running role queries and start them for
 * the new IDs, so roles of different users don't mix. A missing user or channel doesn't stop the
 * stream, as roles and IDs fall back to ''. The inner `combineLatest` emits once both admin
 * queries have answered, since the two `of` values are there at once.
 */
const observeStanding = (database: Database, channelId: string): Observable<Standing> =>
  combineLatest([observeChannel(database, channelId), observeCurrentUser(database)]).pipe(
    switchMap(([channel, user]) =>
      combineLatest({
        isSystemAdmin: of(isSystemAdmin(user?.roles ?? '')),
        isTeamAdmin: observeUserIsTeamAdmin(database, user?.id ?? '', channel?.teamId ?? ''),
        isChannelAdmin: observeUserIsChannelAdmin(database, user?.id ?? '', channelId),
        isDMorGM: of(isTypeDMorGM(channel?.type)),
      }),
    ),
  );
