import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import type { Host } from '../host/host';

/** Browsers keep an answer that is so old, and don't ask again. */
const OLD = { 'last-modified': 'Mon, 05 Jan 2026 08:00:00 GMT' };

/** What the app gets in place of the host's answer. */
const HARMS = {
  /** What a proxy shows while the host is being mended, and a company's filter in place of what it forbids. */
  page: (response: ServerResponse) =>
    response.writeHead(200, { ...OLD, 'content-type': 'text/html' }).end('<!doctype html><h1>Back soon</h1>'),
  json: (response: ServerResponse) =>
    response.writeHead(200, { ...OLD, 'content-type': 'application/json' }).end('{"error":"login required"}'),
  /** What a gateway says once its own login is over. */
  stranger: (response: ServerResponse) =>
    response.writeHead(401, { 'content-type': 'application/json' }).end('{"error":"login required"}'),
  /** A script that ends too soon, though its length is right. Browsers keep it, too. */
  cut: (response: ServerResponse) =>
    response
      .writeHead(200, { 'content-type': 'text/javascript', 'cache-control': 'public, max-age=31536000, immutable' })
      .end('export const cut = {'),
  refusal: (response: ServerResponse) => response.writeHead(502).end(),
  silence: (response: ServerResponse) => response.destroy(),
  half: (response: ServerResponse) => {
    response.writeHead(200, { 'content-type': 'text/javascript', 'content-length': 1000 }).write('const half');
    setTimeout(() => response.destroy(), 50);
  },
  delay: (_: ServerResponse, answer: () => void) => {
    setTimeout(answer, 3000);
  },
};

export type Harm = keyof typeof HARMS;
export const ALL_HARMS = Object.keys(HARMS) as Harm[];

interface Fault {
  path: RegExp;
  harm: Harm;
  /** How often each address is harmed. */
  times: number;
  harmed: Map<string, number>;
}

/** The line between the app and its host, which harms chosen answers, also those for the service worker. */
export class BadLine {
  #faults: Fault[] = [];

  /** Gives a function that ends it before its time. */
  harm(path: RegExp, harm: Harm, times = 1) {
    const fault = { path, harm, times, harmed: new Map() };
    this.#faults.push(fault);
    return () => {
      this.#faults = this.#faults.filter((other) => other !== fault);
    };
  }

  mend() {
    this.#faults = [];
  }

  /** Gives the host's server at the end of this line. */
  leadTo(host: Host): Server {
    return host
      .createServer()
      .off('request', host.request)
      .on('request', (request, response) => this.#pass(request, response, () => host.request(request, response)));
  }

  #pass({ url = '' }: IncomingMessage, response: ServerResponse, answer: () => void) {
    const fault = this.#faults.find(({ path, times, harmed }) => path.test(url) && (harmed.get(url) ?? 0) < times);
    if (!fault) return answer();
    fault.harmed.set(url, (fault.harmed.get(url) ?? 0) + 1);
    HARMS[fault.harm](response, answer);
  }
}
