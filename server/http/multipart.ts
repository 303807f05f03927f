import type { IncomingHttpHeaders } from 'node:http';
import { finished } from 'node:stream/promises';
import busboy from 'busboy';

export interface FilePart {
  name: string;
  type: string;
  content: Buffer;
}

/** Takes a "multipart/form-data" body apart. Fails when it is malformed or incomplete. */
export async function readMultipart(body: Buffer, headers: IncomingHttpHeaders) {
  const fields: Record<string, string> = {};
  const files: FilePart[] = [];
  const parser = busboy({ headers, defParamCharset: 'utf8' });
  parser.on('field', (name, value) => {
    fields[name] = value;
  });
  parser.on('file', (_, stream, { filename = '', mimeType }) => {
    const chunks: Buffer[] = [];
    stream.on('data', (chunk) => chunks.push(chunk));
    stream.on('end', () => files.push({ name: decodeName(filename), type: mimeType, content: join(chunks) }));
    stream.on('error', () => {}); // without a listener Node would end the process; `finished` reports the same error
  });
  await finished(parser.end(body));
  return { fields, files };
}

/** The parser hands over slices of the body, most often one for each file. That one isn't copied: it may be large. */
const join = (chunks: Buffer[]) => (chunks.length === 1 && chunks[0]) || Buffer.concat(chunks);

/**
 * Browsers write quotes and line breaks in a file's name with a percent sign.
 * https://html.spec.whatwg.org/multipage/form-control-infrastructure.html#multipart-form-data
 */
const decodeName = (name: string) => name.replace(/%22|%0D|%0A/gi, decodeURIComponent);
