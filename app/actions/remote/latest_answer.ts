import { ChangedRows } from '@/actions/changed_rows';
import type { Database } from '@/database/objects/database';

/** For a row in which something happens each time that the server is asked. */
const MOST_TRIES = 5;

interface Question<Answer> {
  /** The row that the answer goes into. */
  table: string;
  id: string;
  ask(): Promise<Answer>;
  /** Lets nobody else write the row. */
  inTurn(store: () => Promise<boolean>): Promise<boolean>;
  store(answer: Answer): Promise<unknown>;
}

/** What an event has written to the row while the server was asked may be newer than the answer: then it is asked again. */
export async function storeLatestAnswer<Answer>(
  database: Database,
  { table, id, ask, inTurn, store }: Question<Answer>,
): Promise<Answer> {
  for (let tries = 1; ; tries++) {
    const changed = new ChangedRows(database);
    try {
      const answer = await ask();
      const isStored = await inTurn(async () => {
        await changed.catchUp();
        if (tries < MOST_TRIES && changed.idsOf(table).has(id)) return false;
        await store(answer);
        return true;
      });
      if (isStored) return answer;
    } finally {
      changed.stop();
    }
  }
}
