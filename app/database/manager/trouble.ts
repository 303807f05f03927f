import { BehaviorSubject, distinctUntilChanged, map, type Observable } from 'rxjs';
import type { Engine, Notice } from '@/database/engine/protocol';
import { NewerDatabaseError } from '@/database/objects/open';

/** Why a database can't be used. Its file stays as it is, whatever the reason. */
export interface DatabaseTrouble {
  reason:
    | 'damaged'
    /** Written by a later version of the app. */
    | 'newer'
    /** The browser gives no storage, or no more of it. */
    | 'refused'
    /** Another window has the files and hasn't let go of them yet. */
    | 'waiting'
    /** A newer window has taken the files. Loading this one again brings them back. */
    | 'elsewhere'
    | 'failed';
  error: unknown;
}

/** Stands for the app's own database where servers are named by their URL. */
export const APP = '';

type ByUrl = Readonly<Record<string, DatabaseTrouble>>;

const STORAGE_TROUBLE = { failed: 'refused', waiting: 'waiting', suspended: 'elsewhere' } as const;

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

  /** Takes note of what happens to the storage of all databases. */
  notice = ({ notice, message }: Notice): void => {
    const storage = notice === 'ready' ? undefined : { reason: STORAGE_TROUBLE[notice], error: new Error(message) };
    this.#state.next({ ...this.#state.value, storage });
  };

  /**
   * The engine for one database: damage may show only when the damaged rows are read, and a full disk only when
   * something is written. The latter concerns all databases.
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

/** SQLite's result codes. */
const DAMAGED = new Set([11, 26]);
const REFUSED = new Set([3, 8, 10, 13, 14]);
/** What browsers call their refusals. */
const REFUSALS = new Set(['NoModificationAllowedError', 'NotAllowedError', 'QuotaExceededError', 'SecurityError']);

function reasonOf(error: unknown): DatabaseTrouble['reason'] {
  if (error instanceof NewerDatabaseError) return 'newer';
  const { name, resultCode = 0 } = error as Error & { resultCode?: number };
  const code = resultCode & 0xff; // the rest tells details
  if (DAMAGED.has(code)) return 'damaged';
  return REFUSED.has(code) || REFUSALS.has(name) ? 'refused' : 'failed';
}
