import dns from 'node:dns';
import http from 'node:http';
import https from 'node:https';
import { isIP, type LookupFunction } from 'node:net';
import { generateRequestDetails } from 'web-push';
import { isShown, NOTIFICATION_SUB_TYPE } from '@/constants/push_notification';
import { deviceOfSendingId } from './device_id';
import type { Fields } from './json';
import { type Subscription, Subscriptions } from './subscriptions';

export interface WebPushOptions {
  /** The folder for keys and subscriptions, which outlive the host. */
  folder: string;
  /** The address at which a push service can reach the host's owner: "mailto:…" or "https://…". */
  contact: string;
  /** Origins of push services besides those of the browser makers. */
  services: string[];
}

const MAKERS_SERVICES =
  /^https:\/\/(fcm\.googleapis\.com|[\w.-]+\.(push\.apple\.com|push\.services\.mozilla\.com|notify\.windows\.com))$/;

const PATIENCE_MS = 10_000;
/** How long a push service keeps a message for a phone that is off. Nobody wants to hear of a call that is over. */
const KEEP_SECONDS = { call: 60, other: 86_400 };
/**
 * Once encrypted these are 4,096, which is all that a push service has to take:
 * https://www.rfc-editor.org/rfc/rfc8291#section-4
 */
const MOST_BYTES = 3993;
const MOST_FIELD_LETTERS = 64;
/** The fields that it takes to show a message, to answer it and to open it. */
const FIELDS = [
  ...['type', 'sub_type', 'ack_id', 'channel_id', 'channel_name'],
  ...['team_id', 'post_id', 'root_id', 'is_crt_enabled'],
];

/** Reaches a closed app through the push service of its browser, which can't read what it carries. */
export class WebPush {
  readonly subscriptions: Subscriptions;
  readonly #contact: string;
  readonly #services: string[];

  constructor({ folder, contact, services }: WebPushOptions) {
    this.subscriptions = new Subscriptions(folder);
    this.#contact = contact;
    this.#services = services.map((service) => new URL(service).origin);
  }

  /**
   * Whether the subscription names a push service, and keys that work. Anybody can make one up, so the host asks no
   * other address.
   */
  canReach(subscription: Subscription): boolean {
    if (!/^https?:\/\/[^/]{1,260}\//.test(subscription.endpoint)) return false; // a long name takes long to read
    try {
      generateRequestDetails(subscription, 'Do the keys work?');
      return this.#isService(new URL(subscription.endpoint));
    } catch {
      return false;
    }
  }

  /**
   * Gives a function that sends the message, or undefined for one that doesn't go by Web Push. Only messages that show
   * something do: a browser ends the subscription of an app that is woken for nothing.
   */
  prepare(sendingId: string, payload: Fields): (() => Promise<void>) | undefined {
    const { type, sub_type, verified } = payload;
    if (!isShown(type) || verified === 'false' || !this.isSender(sendingId)) return undefined;
    const text = fittingText(sendingId, payload);
    return () => this.#send(sendingId, text, KEEP_SECONDS[sub_type === NOTIFICATION_SUB_TYPE.CALLS ? 'call' : 'other']);
  }

  #isService = ({ origin }: URL) => MAKERS_SERVICES.test(origin) || this.#services.includes(origin);

  /** Whether the device is signed in to the server with that id. */
  isSender = (sendingId: string) => Boolean(this.#subscriptionOf(sendingId));

  #subscriptionOf(sendingId: string) {
    const subscription = this.subscriptions.get(deviceOfSendingId(sendingId));
    return subscription?.senders.some(({ id }) => id === sendingId) ? subscription : undefined;
  }

  async #send(sendingId: string, text: string, TTL: number) {
    const subscription = this.#subscriptionOf(sendingId);
    if (!subscription) return;
    const url = new URL(subscription.endpoint);
    if (!this.#isService(url)) return; // the host's owner no longer names it
    const vapidDetails = { ...this.subscriptions.keys, subject: this.#contact };
    const { headers, body } = generateRequestDetails(subscription, text, { vapidDetails, urgency: 'high', TTL });
    const status = await this.#post(url, headers, body);
    const device = deviceOfSendingId(sendingId);
    if (this.subscriptions.get(device)?.endpoint !== subscription.endpoint) return; // it has subscribed anew, or left
    if (status === 404 || status === 410) this.subscriptions.remove(device);
    else if (status >= 300) throw new Error(`${url.host} answered ${status}`);
  }

  /** Gives the status of the answer. Follows no redirect. */
  #post(url: URL, headers: http.OutgoingHttpHeaders, body: Buffer) {
    const options = {
      method: 'POST',
      headers,
      lookup: this.#services.includes(url.origin) ? dns.lookup : lookUpService,
      autoSelectFamily: true,
      autoSelectFamilyAttemptTimeout: 3000, // a first packet that is lost comes again after a second
      signal: AbortSignal.timeout(PATIENCE_MS),
    };
    return new Promise<number>((resolve, reject) => {
      const request = (url.protocol === 'https:' ? https : http).request(url, options);
      request.on('response', (answer) => resolve(answer.on('error', () => {}).resume().statusCode ?? 500));
      request.on('error', reject).end(body);
    });
  }
}

/**
 * Asks the name server itself. `dns.lookup` asks for two names at a time, so made-up ones would hold up the relay's.
 * Gives all addresses, as `autoSelectFamily` wants them. A resolver keeps the name server that the machine had when it
 * was made.
 */
const lookUpService: LookupFunction = async (name, _, done) => {
  // Some name servers never answer for IPv6. Three of them take 9 of the `PATIENCE_MS`.
  const resolver = new dns.promises.Resolver({ timeout: 1000, tries: 2 });
  const answers = await Promise.allSettled([resolver.resolve4(name), resolver.resolve6(name)]);
  const addresses = answers.flatMap((answer) => (answer.status === 'fulfilled' ? answer.value : []));
  const found = addresses.map((address) => ({ address, family: isIP(address) }));
  done(found.length ? null : new Error(`There is no push service ${name}`), found);
};

/** The message as JSON, cut to `MOST_BYTES`. A single letter may take several of them. */
function fittingText(sendingId: string, payload: Fields): string {
  const fields = Object.fromEntries(FIELDS.map((name) => [name, shortField(payload[name])]));
  const withMessage = (message: string) => JSON.stringify({ ...fields, device_id: sendingId, message });
  const message = typeof payload.message === 'string' ? payload.message : '';
  if (Buffer.byteLength(withMessage(message)) <= MOST_BYTES) return withMessage(message);

  let room = MOST_BYTES - Buffer.byteLength(withMessage('…'));
  let start = '';
  for (const letter of message) {
    room -= Buffer.byteLength(JSON.stringify(letter)) - '""'.length;
    if (room < 0) break;
    start += letter;
  }
  return withMessage(`${start}…`);
}

function shortField(value: unknown) {
  if (typeof value === 'boolean') return value;
  return typeof value === 'string' ? [...value].slice(0, MOST_FIELD_LETTERS).join('') : undefined;
}
