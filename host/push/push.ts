import { randomUUID } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { setImmediate } from 'node:timers/promises';
import { NOTIFICATION_TYPE } from '@/constants/push_notification';
import type { Relay } from '../relay';
import { report } from '../report';
import { deviceOfSecret, deviceOfSendingId, readSendingId } from './device_id';
import { type Fields, readObject } from './json';
import { findUser } from './proof';
import { type StreamLimits, Streams } from './streams';
import { readSubscription } from './subscriptions';
import { WebPush, type WebPushOptions } from './web_push';

export interface PushOptions {
  /** Without it, messages reach only an app that runs. */
  web?: WebPushOptions;
  /** How long a page has to claim a message. */
  claimMs?: number;
  limits?: Partial<StreamLimits>;
}

const CLAIM_MS = 3000;
const SWEEP_MS = 30_000;
/** The most messages of one server for one device that wait for their claim or for the push service. */
const MOST_UNDER_WAY = 100;
const MOST_CHARACTERS = { message: 65_536, subscription: 8192 };

/**
 * Hands the push messages of chat servers to the app. A frozen page keeps its stream open, so an open stream proves
 * nothing: a device with a subscription claims each message, and what it leaves unclaimed goes by Web Push.
 *
 * A device gets a stream or a subscription once somebody there has proved a session with a chat server. That outlasts the
 * session, so that the device also hears of its end.
 */
export class Push {
  readonly #relay: Relay;
  readonly #streams: Streams;
  readonly #web?: WebPush;
  readonly #claimMs: number;
  /** The messages that wait for their claim. Calling one claims it. */
  readonly #offers = new Map<string, () => void>();
  /** How many messages are under way, by their sender and device. */
  readonly #underWay = new Map<string, number>();
  #lastTurn: Promise<unknown> = Promise.resolve();
  readonly #sweeping: NodeJS.Timeout;

  constructor(relay: Relay, { web, claimMs = CLAIM_MS, limits }: PushOptions = {}) {
    this.#relay = relay;
    this.#claimMs = claimMs;
    this.#streams = new Streams(limits);
    this.#web = web && new WebPush(web);
    this.#sweeping = setInterval(() => this.#sweep().catch(reportError), SWEEP_MS).unref();
  }

  /**
   * Takes a message from a chat server, as the JSON that it would send to a push proxy. Answers without waiting for the
   * device.
   */
  async receive(request: IncomingMessage, response: ServerResponse) {
    const payload = await readObject(request, MOST_CHARACTERS.message);
    response.writeHead(typeof payload === 'number' ? payload : this.#deliver(payload)).end();
  }

  /** Answers the app. */
  async serve(request: IncomingMessage, response: ServerResponse) {
    const { method, url = '', headers } = request;
    const secret = headers['push-device'];
    if (typeof secret !== 'string') response.writeHead(400).end();
    else if (url === '/push/events') this.#openStream(deviceOfSecret(secret), response);
    else if (url.startsWith('/push/proof/')) await this.#takeProof(deviceOfSecret(secret), response);
    else if (url === '/push/key') this.#sendKey(response);
    else if (url === '/push/subscription')
      response.writeHead(await this.#subscribe(deviceOfSecret(secret), request)).end();
    else if (url.startsWith('/push/offers/') && method === 'DELETE') this.#claim(url.replace(/.*\//, ''), response);
    else response.writeHead(404).end();
  }

  close() {
    clearInterval(this.#sweeping);
  }

  /**
   * Sends a message on its way. Gives the status for the chat server. A device that isn't known may be so in a moment, and
   * a server could give it up after a 404.
   */
  #deliver(fields: Fields): number {
    const sendingId = readSendingId(fields.device_id);
    if (!sendingId) return 404;
    const device = deviceOfSendingId(sendingId);
    const payload = { ...fields, device_id: sendingId };
    if (!this.#web?.subscriptions.get(device)) {
      this.#streams.send(device, { payload });
      return 200;
    }
    // A server can make up sending ids for a device that it knows. All of those count as one sender.
    const sender = this.#web.isSender(sendingId) ? sendingId : device;
    if (this.#countUnderWay(sender, 0) >= MOST_UNDER_WAY) return 429;
    this.#countUnderWay(sender, 1);
    void this.#offerOrSend(sendingId, payload)
      .catch(reportError)
      .finally(() => this.#countUnderWay(sender, -1));
    return 200;
  }

  #countUnderWay(sender: string, step: number) {
    const count = (this.#underWay.get(sender) ?? 0) + step;
    if (count) this.#underWay.set(sender, count);
    else this.#underWay.delete(sender);
    return count;
  }

  /**
   * Only an open stream gets the message, and only as an offer that ends soon: a "clear" that is read late would mark
   * newer messages as read. What isn't claimed goes by Web Push.
   */
  async #offerOrSend(sendingId: string, payload: Fields) {
    const device = deviceOfSendingId(sendingId);
    const sendByWebPush = this.#web?.prepare(sendingId, payload);
    const offer = randomUUID();
    const isListening = this.#streams.isOpen(device) && this.#streams.send(device, { offer, payload });
    return this.#followUp(isListening ? offer : undefined, sendByWebPush);
  }

  /** Many messages may wait here, so it knows only the short text that goes by Web Push. */
  async #followUp(offer: string | undefined, sendByWebPush: (() => Promise<void>) | undefined) {
    if (offer && (await this.#awaitClaim(offer))) return;
    await this.#nextTurn();
    await sendByWebPush?.();
  }

  /** To encrypt something takes a millisecond or two. Between any two such works, everybody's requests are answered. */
  #nextTurn() {
    this.#lastTurn = this.#lastTurn.then(() => setImmediate());
    return this.#lastTurn;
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

  #openStream(device: string, response: ServerResponse) {
    if (this.#isKnown(device)) this.#streams.open(device, response);
    else response.writeHead(401).end();
  }

  #isKnown = (device: string) => Boolean(this.#streams.userOf(device) || this.#web?.subscriptions.get(device));

  async #takeProof(device: string, response: ServerResponse) {
    const user = await findUser(this.#relay, response);
    if (user) this.#streams.admit(device, user);
    response.writeHead(user ? 204 : 401).end();
  }

  /**
   * Makes, renews or ends a subscription. Gives the status. One that a former version has stored without a proof can be
   * changed, but isn't prolonged before there is one. Pages of that version have none, so it also outlasts a logout: else
   * the next sign-in there would get no messages.
   */
  async #subscribe(device: string, request: IncomingMessage): Promise<number> {
    if (request.method === 'DELETE') {
      const ended = this.#web?.subscriptions.get(device);
      if (ended && !ended.user) this.#web?.subscriptions.set(device, { ...ended, senders: [] });
      else this.#web?.subscriptions.remove(device);
      return 204;
    }
    if (request.method !== 'PUT') return 405;
    const fields = await readObject(request, MOST_CHARACTERS.subscription);
    if (typeof fields === 'number') return fields;
    if (!this.#isKnown(device)) return 401; // or made-up devices would hold up everybody's notifications
    await this.#nextTurn();
    const known = this.#web?.subscriptions.get(device);
    const user = this.#streams.userOf(device) ?? known?.user;
    const renewedAt = user ? Date.now() : known?.renewedAt;
    if (!renewedAt) return 401;
    const subscription = readSubscription(device, fields, renewedAt);
    if (!subscription || !this.#web?.canReach(subscription)) return 400;
    this.#web.subscriptions.set(device, { ...subscription, user });
    return user ? 204 : 401;
  }

  /** Removes old subscriptions, and sends the reminders of sessions that have ended. Their texts stay on the devices. */
  async #sweep() {
    for (const device_id of this.#web?.subscriptions.sweep() ?? []) {
      if (device_id) this.#deliver({ type: NOTIFICATION_TYPE.SESSION, device_id });
      await setImmediate();
    }
  }
}

const reportError = (error: unknown) => report('Push', error);
