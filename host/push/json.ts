import type { IncomingMessage } from 'node:http';

export type Fields = Record<string, unknown>;

/**
 * The object in a message's body, or the status code with which to refuse it. A body that is too long is still read to
 * its end, or the next request on its connection would wait for ever.
 */
export async function readObject(message: IncomingMessage, mostCharacters: number): Promise<Fields | number> {
  let text = '';
  for await (const chunk of message.setEncoding('utf8').iterator({ destroyOnReturn: false })) {
    text += chunk;
    if (text.length > mostCharacters) break;
  }
  message.resume();
  return text.length > mostCharacters ? 413 : (parseObject(text) ?? 400);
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
