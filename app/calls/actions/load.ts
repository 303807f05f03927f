// Loads the state of calls from the plugin. Afterwards the events keep the stores up to date.
import { isRecent } from '@platform/device/clock';
import { attempt } from '@/actions/attempt';
import { fetchUsersByIds } from '@/actions/remote/user';
import { getCallsConfig, getCallsState } from '@/calls/state/stores';
import type { Call } from '@/calls/utils/records';
import type { GroupLabel } from '@/client/rest/metrics';
import { Calls } from '@/constants/calls';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { setCallForChannel, setCalls, setConfig, setPluginEnabled } from './call_state';
import { convertOldCallToNew, createCallAndAddToIds } from './plugin_call';

/** How often `askForCalls` asks at most. While many people talk, events may arrive during each request. */
const MAX_TRIES = 3;

/** Resolves once it is known whether the server has the plugin. Doesn't wait for the configuration and the calls. */
export async function loadConfigAndCalls(serverUrl: string, myUserId: string, groupLabel?: GroupLabel) {
  const { data: isEnabled } = await checkIsCallsPluginEnabled(serverUrl);
  if (!isEnabled) return;
  void loadConfig(serverUrl, { force: true, groupLabel });
  void loadCalls(serverUrl, myUserId, groupLabel);
}

export const checkIsCallsPluginEnabled = (serverUrl: string) =>
  attempt('error on checkIsCallsPluginEnabled', serverUrl, async ({ client }) => {
    const manifests = await whileSignedIn(serverUrl, client.getPluginsManifests());
    const isEnabled = manifests.some(({ id }) => id === Calls.PluginId);
    if (isEnabled !== getCallsConfig(serverUrl).pluginEnabled) setPluginEnabled(serverUrl, isEnabled);
    return { data: isEnabled };
  });

/** Without `force`, doesn't ask again while the stored configuration is recent. */
export const loadConfig = (
  serverUrl: string,
  { force = false, groupLabel }: { force?: boolean; groupLabel?: GroupLabel } = {},
) =>
  attempt('error on loadConfig', serverUrl, async (server) => {
    const now = Date.now();
    const stored = getCallsConfig(serverUrl);
    if (!force && isRecent(stored.last_retrieved_at, Calls.RefreshConfigMillis)) return { data: stored };

    const { client } = server;
    const answers = Promise.all([client.getCallsConfig(groupLabel), client.getVersion(groupLabel)]);
    const [config, answeredVersion] = await whileSignedIn(serverUrl, answers);
    // Keep the known version if the request for it has failed: it decides how events name participants.
    const version = answeredVersion.version ? answeredVersion : getCallsConfig(serverUrl).version;
    const data = { ...config, version, last_retrieved_at: now };
    setConfig(serverUrl, data);
    return { data };
  });

export const loadCalls = (serverUrl: string, myUserId: string, groupLabel?: GroupLabel) =>
  attempt('error on loadCalls', serverUrl, async ({ client }) => {
    const channels = await askForCalls(serverUrl, () => client.getCalls(groupLabel));
    const calls: Record<string, Call> = {};
    const enabled: Record<string, boolean> = {};
    const userIds = new Set<string>();
    for (const { channel_id, call, enabled: isEnabled } of channels) {
      if (call) calls[channel_id] = createCallAndAddToIds(channel_id, convertOldCallToNew(call), userIds);
      if (typeof isEnabled === 'boolean') enabled[channel_id] = isEnabled;
    }
    if (userIds.size) void fetchUsersByIds(serverUrl, [...userIds], { groupLabel });
    void setCalls(serverUrl, myUserId, { calls, enabled });
    return { data: { calls, enabled } };
  });

export const loadCallForChannel = (serverUrl: string, channelId: string) =>
  attempt('error on loadCallForChannel', serverUrl, async ({ client }) => {
    const answer = await askForCalls(serverUrl, () => client.getCallForChannel(channelId), channelId);
    const userIds = new Set<string>();
    const call = answer.call ? createCallAndAddToIds(channelId, convertOldCallToNew(answer.call), userIds) : undefined;
    const enabled = typeof answer.enabled === 'boolean' ? answer.enabled : undefined;
    if (userIds.size) void fetchUsersByIds(serverUrl, [...userIds]);
    setCallForChannel({ serverUrl, channelId }, { call, enabled });
    return { data: { call, enabled } };
  });

/**
 * Asks again if an event changed the calls during the request, or the call of `channelId` if that is given. The answer
 * may be older than the event and would undo it: a call that is over would come back, or a person who is heard would
 * show as muted.
 */
async function askForCalls<Answer>(serverUrl: string, ask: () => Promise<Answer>, channelId?: string) {
  const known = () => (channelId ? getCallsState(serverUrl).calls[channelId] : getCallsState(serverUrl).calls);
  for (let tries = 1; ; tries++) {
    const before = known();
    const answer = await whileSignedIn(serverUrl, ask());
    if (known() === before || tries === MAX_TRIES) return answer;
  }
}

/** Throws if the user has logged out during the request. Otherwise the answer would be stored for the next user. */
async function whileSignedIn<Answer>(serverUrl: string, request: Promise<Answer>) {
  const client = NetworkManagerSingleton.getClient(serverUrl);
  const answer = await request;
  if (NetworkManagerSingleton.getClient(serverUrl) !== client) throw new Error('The session has ended');
  return answer;
}
