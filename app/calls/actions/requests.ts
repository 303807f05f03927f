// Requests to the calls plugin. Their results reach every device, this one included, as events.
import { attempt } from '@/actions/attempt';
import { needsRecordingErrorAlert, needsRecordingWillBePostedAlert } from '@/calls/state/notices';
import { getCallsConfig } from '@/calls/state/stores';
import type { Client } from '@/client/rest/client';
import type { ApiSuccess } from '@/types/system';
import { setChannelEnabled } from './call_state';

const request = (name: string, serverUrl: string, ask: (client: Client) => Promise<ApiSuccess>) =>
  attempt(`error on ${name}`, serverUrl, async ({ client }) => ({ data: await ask(client) }));

export const enableChannelCalls = (serverUrl: string, channelId: string, { enable }: { enable: boolean }) =>
  attempt('error on enableChannelCalls', serverUrl, async ({ client }) => {
    const { enabled } = await client.enableChannelCalls(channelId, { enabled: enable });
    if (enabled === enable) setChannelEnabled(serverUrl, channelId, enable);
    return {};
  });

/** Ends the call for everyone. */
export const endCall = (serverUrl: string, channelId: string) =>
  request('endCall', serverUrl, (client) => client.endCall(channelId));

export function startCallRecording(serverUrl: string, channelId: string) {
  needsRecordingErrorAlert();
  return request('startCallRecording', serverUrl, (client) => client.startCallRecording(channelId));
}

export function stopCallRecording(serverUrl: string, channelId: string) {
  needsRecordingWillBePostedAlert();
  needsRecordingErrorAlert();
  return request('stopCallRecording', serverUrl, (client) => client.stopCallRecording(channelId));
}

/** Stops the ringing on all of the user's devices. Only servers with ringing are asked. */
export const dismissIncomingCall = (serverUrl: string, channelId: string) =>
  attempt('error on dismissIncomingCall', serverUrl, async (server) =>
    getCallsConfig(serverUrl).EnableRinging ? { data: await server.client.dismissCall(channelId) } : {},
  );

export const hostMake = (serverUrl: string, channelId: string, newHostId: string) =>
  request('hostMake', serverUrl, (client) => client.hostMake(channelId, newHostId));

export const hostMuteSession = (serverUrl: string, channelId: string, sessionId: string) =>
  request('hostMute', serverUrl, (client) => client.hostMute(channelId, sessionId));

export const hostMuteOthers = (serverUrl: string, channelId: string) =>
  request('hostMuteOthers', serverUrl, (client) => client.hostMuteOthers(channelId));

export const hostStopScreenshare = (serverUrl: string, channelId: string, sessionId: string) =>
  request('hostStopScreenshare', serverUrl, (client) => client.hostScreenOff(channelId, sessionId));

export const hostLowerHand = (serverUrl: string, channelId: string, sessionId: string) =>
  request('hostLowerHand', serverUrl, (client) => client.hostLowerHand(channelId, sessionId));

export const hostRemove = (serverUrl: string, channelId: string, sessionId: string) =>
  request('hostRemove', serverUrl, (client) => client.hostRemove(channelId, sessionId));
