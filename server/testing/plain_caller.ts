import { encode } from '@msgpack/msgpack';
import { CALLS_PATH } from '@server/call/calls';
import { PREFIX } from '@server/call/voice_call';
import { type Description, packDescription } from '@server/call/wire';
import { expect } from 'vitest';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { ApiCallChannel } from '@/types/call';
import { PlainClient } from './plain_client';

/** For tests: someone who speaks with the calls plug-in about one channel, without sound. */
export class PlainCaller {
  readonly client: PlainClient;
  readonly channelId: string;
  readonly sessionId: string;

  /** Signs in and connects, but doesn't join the call. */
  static async connect(url: string, name: string, channelName = 'town-square') {
    const client = await PlainClient.signIn(url, name);
    const channel = await client.channel(channelName);
    await client.connect();
    return new PlainCaller(client, channel.id);
  }

  private constructor(client: PlainClient, channelId: string) {
    this.client = client;
    this.channelId = channelId;
    this.sessionId = String(client.events.find(({ event }) => event === WebsocketEvents.HELLO)?.data.connection_id);
  }

  /** Gives the plug-in's reason if it refuses. */
  async join(more: Record<string, unknown> = {}) {
    const answers = () => this.heard('join').length + this.heard('error').length;
    const [before, errors] = [answers(), this.heard('error').length];
    this.say('join', { channelID: this.channelId, ...more });
    await expect.poll(answers).toBeGreaterThan(before);
    return this.heard('error')[errors]?.data;
  }

  say(name: string, data?: Record<string, unknown>) {
    this.client.send(JSON.stringify({ action: PREFIX + name, data }));
  }

  describe(description: Description) {
    this.client.send(encode({ action: `${PREFIX}sdp`, data: { data: packDescription(description) } }));
  }

  /** The data of the plug-in's events of that name. */
  heard(name: string) {
    return this.client.events.filter(({ event }) => event === PREFIX + name).map(({ data }) => data);
  }

  /** The status of the answer. */
  async request(action: string, body?: unknown) {
    return (await this.client.fetch('POST', `${CALLS_PATH}/calls/${this.channelId}/${action}`, { body })).status;
  }

  async call() {
    return (await this.client.ask<ApiCallChannel>('GET', `${CALLS_PATH}/${this.channelId}`)).call;
  }
}
