/** The device of `device.ts` in a browser. */
import { appEntry } from '@/actions/remote/entry/app';
import { connectionWork } from '@/actions/websocket/connection_work';
import type { Engine } from '@/database/engine/protocol';
import { WorkerEngine } from '@/database/engine/worker_engine';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { getAllServerCredentials } from '@/managers/server_credentials';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { keepChannelOpen } from './open_channel';
import { keepOutbox } from './outbox';

export * from './device';
export * from './open_channel';
export * from './outbox';
export * from './stored';
export * from './thread_lists';

/** Starts the databases, the clients and the websockets, without the app's screens. `observe` may wrap the engine. */
export async function start(observe = (engine: Engine) => engine): Promise<Engine> {
  let engine: Engine | undefined;
  DatabaseManagerSingleton.setUp((onNotice) => {
    engine = observe(new WorkerEngine(onNotice));
    return engine;
  });
  const credentials = await getAllServerCredentials();
  await DatabaseManagerSingleton.init(credentials.map(({ serverUrl }) => serverUrl));
  await NetworkManagerSingleton.init(credentials);
  WebsocketManagerSingleton.setUp(connectionWork);
  await WebsocketManagerSingleton.init(credentials);
  if (!engine) throw new Error('There is no engine');
  return engine;
}

/** Starts a device on which somebody has signed in before. */
export async function startAgain(url: string): Promise<void> {
  await start();
  keepOutbox(url);
  keepChannelOpen(url);
  await appEntry(url);
}
