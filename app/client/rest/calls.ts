/*
 * Wraps the REST interface of the calls plug-in. Reading functions fetch the version, the settings
 * and the calls of channels, while most actions on a running call go through `change`, which posts
 * to a path made of the channel's id and the action's name. `getEnabled` and the public
 * `getVersion` share one request but treat its failure differently: the first may reject, the
 * second never does.
 */
import type { ApiCallChannel, ApiCallsConfig, ApiCallsVersion, ApiIceServer } from '@/types/call';
import type { ApiSuccess } from '@/types/system';
import { isErrorWithStatusCode, isNetworkFailure } from '@/utils/server/client_error';
import type { GroupLabel } from './metrics';
import { getCallsRoute } from './paths';
import type { Requester } from './request';
import { segment } from './segment';

/** Voice calls. A call is identified by its channel's id. */
export const callsRoutes = (client: Requester) => ({
  /**
   * Whether the calls plug-in is enabled. Rejects when the server can't be reached or has failed, which says nothing
   * about the plug-in.
   */
  getEnabled: () =>
    getVersion(client).then(
      () => true,
      (error) => {
        // A 503 is thrown on, as the server itself is in trouble, but a 404 falls through to
        // `false`. Returning `false` for both would make a short outage look like a disabled
        // plug-in.
        if (isNetworkFailure(error) || (isErrorWithStatusCode(error) && error.status_code >= 500)) throw error;
        return false;
      },
    ),

  getCalls: (groupLabel?: GroupLabel) =>
    client.doFetchList<ApiCallChannel>(`${getCallsRoute()}/channels?mobilev2=true`, { method: 'get', groupLabel }),

  // The answer lacks `channel_id`, unlike the entries of `getCalls`, so a caller that needs it
  // must add it.
  getCallForChannel: (channelId: string) =>
    client.doFetch<Omit<ApiCallChannel, 'channel_id'>>(`${getCallsRoute()}/${segment(channelId)}?mobilev2=true`, {
      method: 'get',
    }),

  getCallsConfig: (groupLabel?: GroupLabel) =>
    client.doFetch<ApiCallsConfig>(`${getCallsRoute()}/config`, { method: 'get', groupLabel }),

  /** Resolves to `{}` when the plug-in doesn't answer. */
  getVersion: (groupLabel?: GroupLabel) => getVersion(client, groupLabel).catch((): ApiCallsVersion => ({})),

  // Posts to the path that `getCallForChannel` reads. It sets whether the channel allows calls and
  // doesn't start one.
  enableChannelCalls: (channelId: string, { enabled }: { enabled: boolean }) =>
    client.doFetch<{ enabled: boolean }>(`${getCallsRoute()}/${segment(channelId)}`, {
      method: 'post',
      body: { enabled },
    }),

  genTURNCredentials: () => client.doFetchList<ApiIceServer>(`${getCallsRoute()}/turn-credentials`, { method: 'get' }),

  endCall: (channelId: string) => change(client, channelId, { what: 'end' }),
  startCallRecording: (channelId: string) => change(client, channelId, { what: 'recording/start' }),
  stopCallRecording: (channelId: string) => change(client, channelId, { what: 'recording/stop' }),
  dismissCall: (channelId: string) => change(client, channelId, { what: 'dismiss-notification' }),

  hostMake: (channelId: string, new_host_id: string) =>
    change(client, channelId, { what: 'host/make', body: { new_host_id } }),
  // Takes the id of a session, not of a user, who has one session for each device in the call. The
  // parameter's name is also the key in the body, so renaming it changes the request.
  hostMute: (channelId: string, session_id: string) =>
    change(client, channelId, { what: 'host/mute', body: { session_id } }),
  hostMuteOthers: (channelId: string) => change(client, channelId, { what: 'host/mute-others' }),
  hostScreenOff: (channelId: string, session_id: string) =>
    change(client, channelId, { what: 'host/screen-off', body: { session_id } }),
  hostLowerHand: (channelId: string, session_id: string) =>
    change(client, channelId, { what: 'host/lower-hand', body: { session_id } }),
  hostRemove: (channelId: string, session_id: string) =>
    change(client, channelId, { what: 'host/remove', body: { session_id } }),
});

/**
 * Leaves errors to its callers, because `getEnabled` has to inspect them. The methods of the same
 * name above reach this function, as an object's keys aren't in scope inside it.
 */
const getVersion = (client: Requester, groupLabel?: GroupLabel) =>
  client.doFetch<ApiCallsVersion>(`${getCallsRoute()}/version`, { method: 'get', groupLabel });

/**
 * `what` goes into the path without `segment`, since values such as "host/mute" contain a slash
 * that must stay one. Pass only fixed text, never input. Actions that concern the whole call have
 * no body.
 */
const change = (
  client: Requester,
  channelId: string,
  { what, body }: { what: string; body?: Record<string, string> },
) => client.doFetch<ApiSuccess>(`${getCallsRoute()}/calls/${segment(channelId)}/${what}`, { method: 'post', body });
