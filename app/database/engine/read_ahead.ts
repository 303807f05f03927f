// Makes the start of the app shorter: what the last start read from the databases, one thing after the other, is now
// read at once.
import { readNote, removeNote, writeNote } from '@platform/files/notes';
import { whenSeen } from '@platform/navigation/whole_view';
import type { SqlValue } from '@sqlite.org/sqlite-wasm';
import { safeParseJSON } from '@/utils/values';
import type { Calls, Engine, Method, Read } from './protocol';

const NOTE = 'read at the start: ';
/** How many reads are sent and answered together. With all reads in one call, the first would wait for the last. */
const TOGETHER = 15;

/**
 * Notes the reads from each file until the screens are seen. The next start sends the noted reads as soon as it opens
 * the file. When the app then asks for one of them, its answer is there already or on its way.
 *
 * An answer serves only once, since a record keeps the row that it was given. A write to the file drops the answers
 * that weren't used. So when an answer overtakes that of an earlier read, no row has changed between the two.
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
        end(); // first, or it would write the removed note again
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
        answer.catch(() => {}); // another version may have read other tables; whoever takes the answer asks anew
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
