import { randomUUID } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { NOTIFICATION_TYPE } from '@/constants/push_notification';
import { report } from '../report';
import { deviceOfSecret, deviceOfSendingId, readSendingId } from './device_id';
import { type Fields, readObject } from './json';
import { type StreamLimits, Streams } from './streams';
import { readSubscription } from './subscriptions';
import { Turns } from './turns';
import { UnderWay, type UnderWayLimits } from './under_way';
import { WebPush, type WebPushOptions } from './web_push';

export interface PushOptions {
  /** Without it, messages reach only an app that runs. */
  web?: WebPushOptions;
  /** How long a page has to claim a message. */
  claimMs?: number;
  limits?: Partial<StreamLimits>;
  underWay?: Partial<UnderWayLimits>;
}

const CLAIM_MS = 3000;
const SWEEP_MS = 30_000;
const SWEEPER = 'sweeper'; // passes for a caller
const MOST_CHARACTERS = { message: 65_536, subscription: 8192 };

/**
 * Hands the push messages of chat servers to the app. A frozen page keeps its stream open, so an open stream proves
 * nothing: a device with a subscription claims each message, and what it leaves unclaimed goes by Web Push.
 */
export class Push {
  readonly #streams: Streams;
  readonly #web?: WebPush;
  readonly #claimMs: number;
  /** The messages that wait for their claim. Calling one claims it. */
  readonly #offers = new Map<string, () => void>();
  readonly #underWay: UnderWay;
  readonly #turns = new Turns();
  readonly #sweeping: NodeJS.Timeout;

  constructor({ web, claimMs = CLAIM_MS, limits, underWay }: PushOptions = {}) {
    this.#claimMs = claimMs;
    this.#streams = new Streams(limits);
    this.#underWay = new UnderWay(underWay);
    this.#web = web && new WebPush(web);
    this.#sweeping = setInterval(() => this.#sweep().catch(reportError), SWEEP_MS).unref();
  }

  /**
   * Takes a message from a chat server, as the JSON that it would send to a push proxy. Answers without waiting for the
   * device.
   */
  async receive(request: IncomingMessage, response: ServerResponse, caller: string) {
    const payload = await readObject(request, MOST_CHARACTERS.message, () => this.#turns.next(caller));
    response.writeHead(typeof payload === 'number' ? payload : this.#deliver(payload, caller)).end();
  }

  /** Answers the app. */
  async serve(request: IncomingMessage, response: ServerResponse, caller: string) {
    const { method, url, headers } = request;
    const secret = headers['push-device'];
    if (typeof secret !== 'string') response.writeHead(400).end();
    else if (url === '/push/events') this.#streams.open(deviceOfSecret(secret), response);
    else if (url === '/push/key') this.#sendKey(response);
    else if (url === '/push/subscription')
      response.writeHead(await this.#subscribe(deviceOfSecret(secret), request, caller)).end();
    else if (url?.startsWith('/push/offers/') && method === 'DELETE') this.#claim(url.replace(/.*\//, ''), response);
    else response.writeHead(404).end();
  }

  close() {
    clearInterval(this.#sweeping);
  }

  /** Sends a message on its way. Gives the status for the chat server. */
  #deliver(fields: Fields, caller: string): number {
    const sendingId = readSendingId(fields.device_id);
    if (!sendingId) return 404;
    const device = deviceOfSendingId(sendingId);
    const payload = { ...fields, device_id: sendingId };
    if (!this.#web?.subscriptions.get(device)) return this.#streams.send(device, { payload }) ? 200 : 404;
    // A server can make up sending ids for a device that it knows. All of those count as one sender.
    const end = this.#underWay.begin(caller, device, this.#web.isSender(sendingId) ? sendingId : 'unknown');
    if (!end) return 429;
    void this.#offerOrSend(sendingId, payload, caller).catch(reportError).finally(end);
    return 200;
  }

  /**
   * Only an open stream gets the message, and only as an offer that ends soon: a "clear" that is read late would mark
   * newer messages as read. What isn't claimed goes by Web Push.
   */
  async #offerOrSend(sendingId: string, payload: Fields, caller: string) {
    const device = deviceOfSendingId(sendingId);
    const sendByWebPush = this.#web?.prepare(sendingId, payload);
    const offer = randomUUID();
    const isListening = this.#streams.isOpen(device) && this.#streams.send(device, { offer, payload });
    return this.#followUp(isListening ? offer : undefined, sendByWebPush, caller);
  }

  /** Many messages may wait here, so it knows only the short text that goes by Web Push. */
  async #followUp(offer: string | undefined, sendByWebPush: (() => Promise<void>) | undefined, caller: string) {
    if (offer && (await this.#awaitClaim(offer))) return;
    await this.#turns.next(caller);
    await sendByWebPush?.();
  }

  #awaitClaim(offer: string) {
    return new Promise<boolean>((resolve) => {
      const end = (isClaimed: boolean) => {
        clearTimeout(timer);
        this.#offers.delete(offer);
        resolve(isClaimed);
      };
      const timer = setTimeout(() => end(false), this.#claimMs);
      this.#offers.set(offer, () => end(true));
    });
  }

  #claim(offer: string, response: ServerResponse) {
    const claim = this.#offers.get(offer);
    claim?.();
    response.writeHead(claim ? 204 : 410).end();
  }

  /** Sends the key that a browser subscribes with. It is empty where there is no Web Push. */
  #sendKey(response: ServerResponse) {
    const key = Buffer.from(this.#web?.subscriptions.keys.publicKey ?? '', 'base64url');
    response.writeHead(200, { 'content-type': 'application/octet-stream', 'cache-control': 'no-store' }).end(key);
  }

  /** Makes, renews or ends a subscription. Gives the status. */
  async #subscribe(device: string, request: IncomingMessage, caller: string): Promise<number> {
    if (request.method === 'DELETE') {
      this.#web?.subscriptions.remove(device);
      return 204;
    }
    if (request.method !== 'PUT') return 405;
    const fields = await readObject(request, MOST_CHARACTERS.subscription, () => this.#turns.next(caller));
    if (typeof fields === 'number') return fields;
    const subscription = readSubscription(device, fields, Date.now());
    if (!subscription || !this.#web?.canReach(subscription)) return 400;
    this.#web.subscriptions.set(device, { ...subscription, caller });
    return 204;
  }

  /** Removes old subscriptions, and sends the reminders of sessions that have ended. Their texts stay on the devices. */
  async #sweep() {
    for (const device_id of this.#web?.subscriptions.sweep() ?? []) {
      if (device_id) this.#deliver({ type: NOTIFICATION_TYPE.SESSION, device_id }, SWEEPER);
      await this.#turns.next(SWEEPER);
    }
  }
}

const reportError = (error: unknown) => report('Push', error);
