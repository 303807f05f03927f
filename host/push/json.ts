import type { IncomingMessage } from 'node:http';

export type Fields = Record<string, unknown>;

/**
 * The object in a request's body, or the status code with which to refuse the request. Once the body is there, waits for
 * its `turn` to be read.
 */
export async function readObject(
  request: IncomingMessage,
  mostCharacters: number,
  turn: () => Promise<void>,
): Promise<Fields | number> {
  let text = '';
  for await (const chunk of request.setEncoding('utf8')) {
    text += chunk;
    if (text.length > mostCharacters) return 413;
  }
  await turn();
  return parseObject(text) ?? 400;
}

export function parseObject(text: string): Fields | undefined {
  try {
    const value: unknown = JSON.parse(text);
    return isObject(value) ? value : undefined;
  } catch {
    return undefined;
  }
}

export const isObject = (value: unknown): value is Fields => typeof value === 'object' && value !== null;
