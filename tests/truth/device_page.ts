/** The device of `device.ts` in a browser. */
import { connectionWork } from '@/actions/websocket/connection_work';
import type { Engine } from '@/database/engine/protocol';
import { WorkerEngine } from '@/database/engine/worker_engine';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';

export * from './device';

/** What the app stands on, without its screens. */
export async function start(observe = (engine: Engine) => engine): Promise<Engine> {
  let engine: Engine | undefined;
  DatabaseManagerSingleton.setUp((onNotice) => {
    engine = observe(new WorkerEngine(onNotice));
    return engine;
  });
  await DatabaseManagerSingleton.createAppDatabase();
  WebsocketManagerSingleton.setUp(connectionWork);
  await WebsocketManagerSingleton.init([]);
  if (!engine) throw new Error('There is no engine');
  return engine;
}
