import { BehaviorSubject, distinctUntilChanged, map, type Observable } from 'rxjs';
import type { Engine, Notice } from '@/database/engine/protocol';
import { NewerDatabaseError } from '@/database/objects/open';

/** Why a database can't be used. Its file stays as it is, unless the user chooses to load the data again. */
export interface DatabaseTrouble {
  reason:
    | 'damaged'
    /** Written by a later version of the app. */
    | 'newer'
    /** The browser refuses storage, or the disk or the quota is full. */
    | 'refused'
    /** Another window still holds the files. It was asked to release them. */
    | 'waiting'
    /** Another window is in a call, and keeps the files until somebody agrees to end it. */
    | 'inCall'
    /** A newer window has taken the files. Reloading this one brings them back. */
    | 'elsewhere'
    /** The code of the databases couldn't be fetched. */
    | 'missing'
    /** The code of the databases couldn't be fetched yet, and the page tries again. */
    | 'delayed'
    | 'failed';
  error: unknown;
}

/** Takes the place of a server's URL for the app's own database. */
export const APP = '';

type ByUrl = Readonly<Record<string, DatabaseTrouble>>;

const STORAGE_TROUBLE = {
  failed: 'refused',
  missing: 'missing',
  delayed: 'delayed',
  waiting: 'waiting',
  inCall: 'inCall',
  suspended: 'elsewhere',
} as const;

/** What is wrong with the storage as a whole, and with each database. */
export class DatabaseTroubles {
  #state = new BehaviorSubject<{ storage?: DatabaseTrouble; databases: ByUrl }>({ databases: {} });

  of(serverUrl: string): DatabaseTrouble | undefined {
    const { storage, databases } = this.#state.value;
    return storage ?? databases[serverUrl];
  }

  observe(serverUrl: string): Observable<DatabaseTrouble | undefined> {
    return this.#state.pipe(
      map(() => this.of(serverUrl)),
      distinctUntilChanged(),
    );
  }

  report(serverUrl: string, error: unknown): void {
    const { storage, databases } = this.#state.value;
    this.#state.next({ storage, databases: { ...databases, [serverUrl]: { reason: reasonOf(error), error } } });
  }

  clear(serverUrl: string): void {
    const { storage, databases } = this.#state.value;
    const { [serverUrl]: cleared, ...others } = databases;
    if (cleared) this.#state.next({ storage, databases: others });
  }

  /** Records a notice of the database worker, which concerns all databases. */
  notice = ({ notice, message }: Notice): void => {
    const storage = notice === 'ready' ? undefined : { reason: STORAGE_TROUBLE[notice], error: new Error(message) };
    this.#state.next({ ...this.#state.value, storage });
  };

  /**
   * Wraps the engine to record the failures of one database: damage may only show when the damaged rows are read, and a
   * full disk when something is written. A full disk concerns all databases.
   */
  watch(engine: Engine, serverUrl: string): Engine {
    return {
      call: async (method, ...args) => {
        try {
          return await engine.call(method, ...args);
        } catch (error) {
          const reason = reasonOf(error);
          if (reason === 'damaged') this.report(serverUrl, error);
          if (reason === 'refused' && method === 'batch') {
            this.#state.next({ ...this.#state.value, storage: { reason, error } });
          }
          throw error;
        }
      },
    };
  }

  reset(): void {
    this.#state.next({ databases: {} });
  }
}

/** SQLite's result codes: https://www.sqlite.org/rescode.html */
const DAMAGED = new Set([11, 26]);
const REFUSED = new Set([3, 8, 10, 13, 14]);
/** Names of the `DOMException`s with which browsers refuse storage. */
const REFUSALS = new Set(['NoModificationAllowedError', 'NotAllowedError', 'QuotaExceededError', 'SecurityError']);

/**
 * Whether an error comes from a damaged database file. It needs no alert: the screens show the `DatabaseTrouble`, with
 * a way out.
 */
export const isDamage = (error: unknown): boolean => reasonOf(error) === 'damaged';

function reasonOf(error: unknown): DatabaseTrouble['reason'] {
  if (error instanceof NewerDatabaseError) return 'newer';
  const { name, resultCode = 0 } = error as Error & { resultCode?: number };
  const code = resultCode & 0xff; // the higher bits tell details
  if (DAMAGED.has(code)) return 'damaged';
  return REFUSED.has(code) || REFUSALS.has(name) ? 'refused' : 'failed';
}
