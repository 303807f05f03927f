/*
 * Gives tests a way to disturb the server and look into it over HTTP. `answer` takes the POST
 * requests below `/_control/`, and `#run` turns the rest of the address into an action. Faults
 * ordered there wait in `#faults` until `meet`, called with a client's request, finds one that
 * fits and hands it back for the caller to carry out. `meet` also fills `#seen`, which the action
 * `requests` empties. Acting as a user goes straight to the ordinary API and so leaves no trace in
 * either list.
 */
import type { IncomingHttpHeaders } from 'node:http';
import { changeCallSettings } from '@server/call/call_config';
import { Answer, invalid, notFound, Refusal } from '@server/http/answer';
import { Fields } from '@server/http/fields';
import { changeConfig } from '@server/system/config';
import { findUserByName } from '@server/user/people';
import { API_PATH } from '@/constants/api';
import { answer, type ServerRequest } from './api';
import type { Chat } from './chat';

const PATH = '/_control/';

interface Trouble {
  /** Sent in place of the server's own answer. */
  answer?: Answer;
  /** In milliseconds. The request is carried out at once, and only its answer waits. */
  delay: number;
  /** Ends the connection: without an answer, or in the middle of `answer` if that is given. */
  drop: boolean;
}

interface Fault extends Trouble {
  method: RegExp;
  path: RegExp;
  /**
   * How many more requests this fault will meet. It is counted down in place.
   */
  times: number;
}

interface SeenRequest {
  method: string;
  path: string;
  headers: IncomingHttpHeaders;
  body: unknown;
}

/** Lets tests cause trouble, and see which requests have arrived. */
export class Control {
  /**
   * Keep the chat and not its store: a reset puts a new store into the same chat, and a saved one
   * would be out of date.
   */
  readonly #chat: Chat;
  readonly #reset: () => void;
  #faults: Fault[] = [];
  #seen: SeenRequest[] = [];

  constructor(chat: Chat, reset: () => void) {
    this.#chat = chat;
    this.#reset = reset;
  }

  /** Answers a test's request to `/_control/…`. Undefined for all other requests. */
  async answer({ method, url, body }: ServerRequest) {
    if (method !== 'POST' || !url.startsWith(PATH)) return undefined;
    try {
      const fields = new Fields(body.length ? JSON.parse(body.toString()) : {});
      // The `await` within the `try` turns rejected promises into answers too, not just errors
      // thrown at once.
      const result = await this.#run(url.slice(PATH.length), fields);
      // `as` yields a finished answer, whose status reaches the test unchanged. Other results are
      // wrapped with 200, and an action without a result gives `{}`.
      return result instanceof Answer ? result : new Answer(200, result ?? {});
    } catch (error) {
      const message = error instanceof Error ? error.message : String(error);
      // Errors that aren't refusals, such as broken JSON or a bad pattern in a fault, count as the
      // test's mistake and give 400.
      return new Answer(error instanceof Refusal ? error.status : 400, { message });
    }
  }

  /** Notes a client's request and gives the trouble that a test has ordered for it. */
  meet({ method, url, headers, body }: ServerRequest): Trouble | undefined {
    this.#seen.push({ method, path: url, headers, body: readable(headers, body) });
    const [path = ''] = url.split('?');
    // The oldest fault that fits wins, so two faults for the same path take effect one after the
    // other. Testing the path alone as well lets a pattern end in `$` although the address has a
    // query.
    const fault = this.#faults.find((one) => one.method.test(method) && (one.path.test(url) || one.path.test(path)));
    // With `times: 2` the first match leaves 1 and the second leaves 0, which removes the fault
    // but still returns it. A count of 0 also works once, as it's lowered before the comparison.
    if (fault && --fault.times <= 0) this.#faults = this.#faults.filter((other) => other !== fault);
    return fault;
  }

  #run(action: string, body: Fields) {
    const { hub } = this.#chat;
    switch (action) {
      case 'fault':
        this.#faults.push(readFault(body));
        return undefined;
      case 'requests':
        // Hands over the list and empties it in one step, so no request is told twice.
        return this.#seen.splice(0);
      case 'event':
        return hub.send(body.text('event'), body.record('data') ?? {}, body.record('broadcast'));
      case 'sockets':
        return this.#treatSockets(body);
      case 'config':
        return changeConfig(this.#chat, changeCallSettings(this.#chat.store.callSettings, body));
      case 'push':
        this.#chat.settings.pushProxy = body.text('proxy');
        return undefined;
      case 'as':
        return this.#actAs(body);
      case 'calm':
        this.#faults = [];
        return hub.resume();
      case 'reset':
        this.#faults = [];
        this.#seen = [];
        return this.#reset();
      default:
        throw notFound('control');
    }
  }

  #treatSockets(body: Fields) {
    const { hub } = this.#chat;
    const userId = body.has('user') ? this.#find(body).id : undefined;
    const action = body.text('action');
    // Beyond checking the input, this narrows the text to four method names. Without it a test
    // could call any member of the hub by name.
    if (!isSocketAction(action)) throw invalid('action');
    hub[action](userId);
  }

  #actAs(body: Fields) {
    const path = body.text('path');
    // `/posts` gets `API_PATH` in front, while full API paths and those of plugins stay as they
    // are.
    const url = path.startsWith(API_PATH) || path.startsWith('/plugins/') ? path : API_PATH + path;
    const text = body.has('body') ? JSON.stringify(body.all.body) : '';
    const request = { method: body.text('method', 'GET').toUpperCase(), url, headers: {}, body: Buffer.from(text) };
    // The user is passed along directly, because the request has no headers that could say who is
    // asking.
    return answer(this.#chat, request, this.#find(body));
  }

  #find(body: Fields) {
    const { store } = this.#chat;
    // A name is tried before an id, so tests may give either.
    const user = findUserByName(store, body.text('user')) ?? store.users.get(body.text('user'));
    if (!user) throw notFound('user');
    return user;
  }
}

const isSocketAction = (action: string) =>
  action === 'drop' || action === 'forget' || action === 'pause' || action === 'resume';

function readFault(body: Fields): Fault {
  // A fault that just delays or drops has no answer of its own. A status alone sends an empty
  // body, a body alone goes out with 200.
  const answers = body.has('status') || body.has('body');
  return {
    method: new RegExp(body.text('method'), 'i'),
    path: new RegExp(body.text('path')),
    answer: answers ? new Answer(body.number('status', 200), body.all.body ?? '') : undefined,
    delay: body.number('delay'),
    drop: body.flag('drop'),
    times: body.number('times', 1),
  };
}

/** The body as tests get it. Uploads are left out. */
function readable(headers: IncomingHttpHeaders, body: Buffer): unknown {
  if (!body.length || headers['content-type']?.startsWith('multipart/')) return undefined;
  try {
    // Text that isn't JSON is kept as it came, so a malformed request can still be looked at.
    return JSON.parse(body.toString());
  } catch {
    return body.toString();
  }
}
