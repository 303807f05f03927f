import type { IncomingMessage } from 'node:http';

export type Fields = Record<string, unknown>;

/** The object in a message's body, or the status code with which to refuse it. */
export async function readObject(message: IncomingMessage, mostCharacters: number): Promise<Fields | number> {
  let text = '';
  for await (const chunk of message.setEncoding('utf8')) {
    text += chunk;
    if (text.length > mostCharacters) return 413;
  }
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
