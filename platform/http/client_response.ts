import { namingCuts } from './connection_error';
import type { RequestMetrics } from './metrics';

export interface ClientResponse<T = unknown> {
  /** Whether the code is of the kind 2xx. */
  ok: boolean;
  code: number;
  /** The decoded JSON body, if there is one. */
  data?: T;
  /** There is a body, but it is no JSON. */
  isUnreadable?: boolean;
  /** By their names in lower case. */
  headers: Record<string, string>;
  /** While the session collects them. */
  metrics?: RequestMetrics;
}

/** Takes an answer in to its end. One that is cut short counts as none. */
export async function readResponse(response: Response): Promise<ClientResponse> {
  const text = await namingCuts(response.text());
  const data = parseJson(text);
  return {
    ok: response.ok,
    code: response.status,
    data,
    ...(data === undefined && text.trim() && { isUnreadable: true }),
    headers: Object.fromEntries(response.headers),
  };
}

/** Nothing for a text that is no JSON. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
