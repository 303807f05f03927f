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
  /** Present when the session has `collectMetrics`. */
  metrics?: RequestMetrics;
}

/** Reads an answer to its end. Fails when it is cut short, as if there had been none. */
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

/** Undefined for a text that isn't JSON. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
