/** Observables for the components of calls. Each emits at once, and again when its value changes. */
import { combineLatest, distinctUntilChanged, map, type Observable, of, switchMap } from 'rxjs';
import { observeIsCalled, observeIsInCall } from '@/calls/calls';
import { hasAnsweredCall } from '@/calls/state/answered_call';
import { observeChannelsWithCalls } from '@/calls/state/channels_with_calls';
import {
  observeCallsConfig,
  observeCallsState,
  observeCurrentCall,
  observeGlobalCallsState,
} from '@/calls/state/stores';
import { type CallSessions, type CurrentCall, callKey, DefaultCall, isAt } from '@/calls/utils/records';
import { fillUserModels, idsAreEqual, userIds } from '@/calls/utils/sessions';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { Database } from '@/database/objects/database';
import { observeAllActiveServers, observeServerDisplayName } from '@/database/queries/app/servers';
import { observeHasCallsByDefault } from '@/database/queries/config';
import { observeCurrentUser, queryUsersById } from '@/database/queries/user';
import { isSystemAdmin } from '@/utils/user/user';

export interface LimitRestrictedInfo {
  limitRestricted: boolean;
  /** 0 if there is no limit. */
  maxParticipants: number;
}

/** Whether calls are allowed in the channel. The channel's own setting overrides the server's default. */
export const observeIsCallsEnabledInChannel = (database: Database, serverUrl: string, channelId: Observable<string>) =>
  combineLatest([
    observeCallsConfig(serverUrl),
    observeCallsState(serverUrl),
    channelId,
    observeHasCallsByDefault(database),
  ]).pipe(
    map(
      ([config, { enabled }, id, isDefault]) =>
        config.pluginEnabled && (enabled[id] ?? (config.DefaultEnabled || isDefault)),
    ),
    distinctUntilChanged(),
  );

/** Whether the channel's call is full. The limit counts sessions: a user with two devices takes two places. */
export const observeIsCallLimitRestricted = (serverUrl: string, channelId: string): Observable<LimitRestrictedInfo> =>
  combineLatest([observeCallsConfig(serverUrl), observeCallsState(serverUrl)]).pipe(
    map(([{ MaxCallParticipants: maxParticipants }, { calls }]) => ({
      limitRestricted: maxParticipants > 0 && Object.keys(calls[channelId]?.sessions ?? {}).length >= maxParticipants,
      maxParticipants,
    })),
    distinctUntilChanged((a, b) => a.limitRestricted === b.limitRestricted && a.maxParticipants === b.maxParticipants),
  );

/** Which bars a channel or thread shows over its posts. */
export const observeCallStateInChannel = (serverUrl: string, channelId: Observable<string>) => ({
  showJoinCallBanner: combineLatest([
    channelId,
    observeChannelsWithCalls(serverUrl),
    observeCallsState(serverUrl),
    observeCurrentCall(),
    observeGlobalCallsState(),
  ]).pipe(
    map(([id, withCalls, { calls, myUserId }, current, { joining }]) => {
      const place = { serverUrl, channelId: id };
      const isCurrent = isAt(current, place);
      // It says that one joins, until the bar of the current call takes its place.
      if (isAt(joining, place)) return !(isCurrent && current?.connected);
      const call = calls[id];
      const hasDeclined = call?.dismissed[myUserId] && !hasAnsweredCall(callKey(serverUrl, call.id));
      return Boolean(withCalls[id]) && !hasDeclined && !isCurrent;
    }),
    distinctUntilChanged(),
  ),
  isInACall: observeIsInCall(),
  showIncomingCalls: observeIsCalled(),
});

/** The database of the current call's server, which may be another than the one on screen. */
export const observeCallDatabase = (): Observable<Database | undefined> =>
  observeFromCurrentCall((call) => call?.serverUrl ?? '').pipe(
    map((serverUrl) => DatabaseManagerSingleton.serverDatabases[serverUrl]?.database),
  );

/** The name of a call's server, or "" if the app has only one. */
export const observeServerNameAmongSeveral = (serverUrl: string): Observable<string> =>
  observeAllActiveServers().pipe(
    map(({ length }) => length > 1),
    distinctUntilChanged(),
    switchMap((areSeveral) => (areSeveral ? observeServerDisplayName(serverUrl) : of(''))),
  );

/** The current call's sessions with their users. Doesn't emit when somebody begins or stops speaking. */
export function observeCurrentSessionsDict(): Observable<CallSessions> {
  const sessions = observeFromCurrentCall((call) => (call ?? DefaultCall).sessions);
  const ids = sessions.pipe(
    map((all) => userIds(Object.values(all))),
    distinctUntilChanged(idsAreEqual),
  );
  const users = combineLatest([observeCallDatabase(), ids]).pipe(
    switchMap(([database, ids]) => (database ? observeNamesAndPictures(database, ids) : of([]))),
  );
  return combineLatest([sessions, users]).pipe(map(([all, known]) => fillUserModels(all, known)));
}

const observeNamesAndPictures = (database: Database, ids: readonly string[]) =>
  queryUsersById(database, ids).observeWithColumns([
    'nickname',
    'username',
    'first_name',
    'last_name',
    'last_picture_update',
  ]);

/** The values that decide whether the user may end the current call for everyone. */
export const observeEndCallDetails = () => ({
  otherParticipants: observeFromCurrentCall((call) => Object.keys(call?.sessions ?? {}).length > 1),
  isAdmin: observeIsAdminOfCall(),
  isHost: observeFromCurrentCall(isHostOf),
});

/** Whether the user is a system admin on the current call's server. */
export const observeIsAdminOfCall = (): Observable<boolean> =>
  observeCallDatabase().pipe(
    switchMap((database) => (database ? observeCurrentUser(database) : of(undefined))),
    map((user) => isSystemAdmin(user?.roles ?? '')),
    distinctUntilChanged(),
  );

export const isHostOf = (call: CurrentCall | null): boolean => call !== null && call.hostId === call.myUserId;

/** Observes one value of the current call. The whole call changes many times a second while people speak. */
export const observeFromCurrentCall = <Value>(pick: (call: CurrentCall | null) => Value): Observable<Value> =>
  observeCurrentCall().pipe(map(pick), distinctUntilChanged());
