import type { ApiCallChannel, ApiCallsConfig, ApiCallsVersion, ApiIceServer } from '@/types/call';
import type { ApiSuccess } from '@/types/system';
import { isNetworkFailure } from '@/utils/server/client_error';
import type { GroupLabel } from './metrics';
import { getCallsRoute } from './paths';
import type { Requester } from './request';
import { segment } from './segment';

/** Voice calls. Each is known by its channel. */
export const callsRoutes = (client: Requester) => ({
  /** Fails when no answer came, which says nothing about the plug-in. */
  getEnabled: () =>
    getVersion(client).then(
      () => true,
      (error) => {
        if (isNetworkFailure(error)) throw error;
        return false;
      },
    ),

  getCalls: (groupLabel?: GroupLabel) =>
    client.doFetch<ApiCallChannel[]>(`${getCallsRoute()}/channels?mobilev2=true`, { method: 'get', groupLabel }),

  getCallForChannel: (channelId: string) =>
    client.doFetch<Omit<ApiCallChannel, 'channel_id'>>(`${getCallsRoute()}/${segment(channelId)}?mobilev2=true`, {
      method: 'get',
    }),

  getCallsConfig: (groupLabel?: GroupLabel) =>
    client.doFetch<ApiCallsConfig>(`${getCallsRoute()}/config`, { method: 'get', groupLabel }),

  /** Empty when the plug-in doesn't answer. */
  getVersion: (groupLabel?: GroupLabel) => getVersion(client, groupLabel).catch((): ApiCallsVersion => ({})),

  enableChannelCalls: (channelId: string, enabled: boolean) =>
    client.doFetch<{ enabled: boolean }>(`${getCallsRoute()}/${segment(channelId)}`, {
      method: 'post',
      body: { enabled },
    }),

  genTURNCredentials: () => client.doFetch<ApiIceServer[]>(`${getCallsRoute()}/turn-credentials`, { method: 'get' }),

  endCall: (channelId: string) => change(client, channelId, 'end'),
  startCallRecording: (channelId: string) => change(client, channelId, 'recording/start'),
  stopCallRecording: (channelId: string) => change(client, channelId, 'recording/stop'),
  dismissCall: (channelId: string) => change(client, channelId, 'dismiss-notification'),

  hostMake: (channelId: string, new_host_id: string) => change(client, channelId, 'host/make', { new_host_id }),
  hostMute: (channelId: string, session_id: string) => change(client, channelId, 'host/mute', { session_id }),
  hostMuteOthers: (channelId: string) => change(client, channelId, 'host/mute-others'),
  hostScreenOff: (channelId: string, session_id: string) =>
    change(client, channelId, 'host/screen-off', { session_id }),
  hostLowerHand: (channelId: string, session_id: string) =>
    change(client, channelId, 'host/lower-hand', { session_id }),
  hostRemove: (channelId: string, session_id: string) => change(client, channelId, 'host/remove', { session_id }),
});

const getVersion = (client: Requester, groupLabel?: GroupLabel) =>
  client.doFetch<ApiCallsVersion>(`${getCallsRoute()}/version`, { method: 'get', groupLabel });

const change = (client: Requester, channelId: string, what: string, body?: Record<string, string>) =>
  client.doFetch<ApiSuccess>(`${getCallsRoute()}/calls/${segment(channelId)}/${what}`, { method: 'post', body });
