/*
 * Supplies `CallScreenView` with the current call, its participants, its title and whether the
 * user is the host. Each value follows the current call by itself, so the screen needs no props to
 * find it.
 */
import { combineLatest, distinctUntilChanged, map, of, switchMap } from 'rxjs';
import {
  isHostOf,
  observeCallDatabase,
  observeCurrentSessionsDict,
  observeFromCurrentCall,
} from '@/calls/components/observers';
import { observeCallNameDisplay } from '@/calls/screens/call_server';
import { observeCurrentCall } from '@/calls/state/stores';
import type { CurrentCall } from '@/calls/utils/records';
import { General } from '@/constants';
import { observeChannel } from '@/database/queries/channel';
import { withObservables } from '@/hooks/with_observables';
import { getUserIdFromChannelName } from '@/utils/user/user';
import { CallScreenView } from './CallScreenView';

export const CallScreen = withObservables([], () => ({
  call: observeCurrentCall().pipe(distinctUntilChanged(differsInVoicesAtMost)),
  sessionsDict: observeCurrentSessionsDict(),
  teammateNameDisplay: observeCallNameDisplay(),
  title: observeTitle(),
  isHost: observeFromCurrentCall(isHostOf),
}))(CallScreenView);

/** Ignores `voiceOn`, which changes many times a second. `ParticipantCards` reads it from the store. */
function differsInVoicesAtMost(before: CurrentCall | null, after: CurrentCall | null) {
  // Without two calls to compare, only null after null is dropped, so joining and leaving get
  // through.
  if (!before || !after) return before === after;
  // Compares by identity: a new `sessions` object renders the screen again, even with equal
  // contents.
  const values = new Map(Object.entries(before));
  return Object.entries(after).every(([name, value]) => name === 'voiceOn' || value === values.get(name));
}

/**
 * When the server, channel or user changes, `switchMap` drops the former channel. Without a
 * database it still emits an empty title, so the view isn't kept waiting.
 */
const observeTitle = () =>
  combineLatest([
    observeCallDatabase(),
    observeFromCurrentCall((call) => call?.channelId ?? ''),
    observeFromCurrentCall((call) => call?.myUserId ?? ''),
  ]).pipe(
    switchMap(([database, channelId, myUserId]) =>
      (database ? observeChannel(database, channelId) : of(undefined)).pipe(
        map((channel) => ({
          displayName: channel?.displayName ?? '',
          isOwnDirectMessage:
            channel?.type === General.DM_CHANNEL && getUserIdFromChannelName(myUserId, channel.name) === myUserId,
        })),
      ),
    ),
  );
