export interface FilePart {
  field: string;
  name: string;
  type: string;
  content: Buffer;
}

/** Takes a "multipart/form-data" body apart. */
export function readMultipart(body: Buffer, contentType: string) {
  const boundary = /boundary="?([^";]+)/.exec(contentType)?.[1];
  const fields: Record<string, string> = {};
  const files: FilePart[] = [];
  for (const part of boundary ? partsOf(body, `--${boundary}`) : []) {
    const end = part.indexOf('\r\n\r\n');
    const head = part.subarray(0, end).toString();
    const content = part.subarray(end + 4);
    const field = /[; ]name="([^"]*)"/.exec(head)?.[1] ?? '';
    const name = /filename="((?:[^"\\]|\\.)*)"/.exec(head)?.[1];
    const type = /content-type: *([^\r\n]+)/i.exec(head)?.[1] ?? 'application/octet-stream';
    if (name === undefined) fields[field] = content.toString();
    else files.push({ field, name: decodeName(name), type, content });
  }
  return { fields, files };
}

function* partsOf(body: Buffer, line: string) {
  let start = body.indexOf(line);
  while (start >= 0) {
    const end = body.indexOf(`\r\n${line}`, start);
    if (end < 0) return;
    yield body.subarray(start + line.length + 2, end);
    start = end + 2;
  }
}

/** Browsers write quotes and line breaks in a file's name with a percent sign. */
const decodeName = (name: string) => name.replace(/%22|%0D|%0A/gi, decodeURIComponent).replace(/\\(.)/g, '$1');
