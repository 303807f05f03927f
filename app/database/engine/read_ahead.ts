// Makes a start shorter: what the last one has read, one thing after the other, is read in one turn.
import { readNote, removeNote, writeNote } from '@platform/files/notes';
import { whenSeen } from '@platform/navigation/whole_view';
import type { SqlValue } from '@sqlite.org/sqlite-wasm';
import { safeParseJSON } from '@/utils/values';
import type { Calls, Engine, Method, Read } from './protocol';

const NOTE = 'read at the start: ';
/** So many reads are answered together: the first ones needn't wait for the last. */
const TOGETHER = 15;

/**
 * Reads from each file, as soon as it is open, what was read from it at the last start until the screens were seen. This
 * answers the same reads of this start. Each answer serves once, since records keep their rows, and none outlives a write
 * to its file. So it doesn't matter that answers may now overtake others: no row has changed between them.
 */
export function readAhead(engine: Engine): Engine {
  const files = new Map<number, OpenedFile>();
  let isOver = false;

  const end = () => {
    isOver = true;
    for (const file of files.values()) file.keepReads();
    files.clear();
  };

  const call = <M extends Method>(method: M, ...args: Parameters<Calls[M]>): Promise<ReturnType<Calls[M]>> => {
    const ask = () => engine.call(method, ...args);
    const [target, ...rest] = args as [number | string, ...never[]];
    if (typeof target === 'string') {
      if (method === 'delete') {
        end(); // or the file's reads would be kept after it
        removeNote(NOTE + target);
      }
      return ask();
    }
    if (isOver || target === undefined) return ask();
    if (method === 'open') {
      if (!files.size) void whenSeen().then(end);
      const opening = ask();
      files.set(target, new OpenedFile(engine, target, rest[0] as unknown as string));
      return opening;
    }
    const file = files.get(target);
    if (method !== 'select' && method !== 'selectNamed') {
      file?.forgetAnswers();
      return ask();
    }
    const answer = file?.take([method, ...rest] as unknown as Read);
    return answer ? (answer.catch(ask) as ReturnType<typeof ask>) : ask();
  };
  return { call };
}

class OpenedFile {
  readonly #note: string;
  readonly #reads: Read[] = [];
  readonly #answers = new Map<string, Promise<SqlValue[][]>[]>();

  constructor(engine: Engine, connection: number, name: string) {
    this.#note = NOTE + name;
    const reads = safeParseJSON(readNote(this.#note)) as Read[] | undefined;
    if (!Array.isArray(reads)) return;
    for (let start = 0; start < reads.length; start += TOGETHER) {
      const some = reads.slice(start, start + TOGETHER);
      const results = engine.call('readAll', connection, some);
      for (const [index, read] of some.entries()) {
        const answer = results.then((all) => all[index] ?? Promise.reject(new Error('No answer')));
        answer.catch(() => {}); // another version of the app may have had other tables; whoever takes it asks anew
        const key = JSON.stringify(read);
        this.#answers.set(key, [...(this.#answers.get(key) ?? []), answer]);
      }
    }
  }

  take(read: Read) {
    this.#reads.push(read);
    return this.#answers.get(JSON.stringify(read))?.shift();
  }

  forgetAnswers() {
    this.#answers.clear();
  }

  keepReads() {
    writeNote(this.#note, JSON.stringify(this.#reads));
  }
}
