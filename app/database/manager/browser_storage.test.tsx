/*
 * Runs the manager with the real `WorkerEngine` on the browser's own file storage, where files can
 * be passed on, renamed and truly damaged. One test goes through all of it in order, since each
 * step builds on the files that the last one has left.
 */
import { afterEach, expect, test } from 'vitest';
import { WorkerEngine } from '@/database/engine/worker_engine';
import { DatabaseManagerSingleton as manager } from './database_manager';
import './server_database'; // load it now, or the test's time includes it

const url = 'https://a.example';

const start = async () => {
  manager.setUp((onNotice) => new WorkerEngine(onNotice));
  await manager.init([url]);
};

/** Asks the worker to release the files, as a newer window does when it starts. */
const takeFiles = async () => {
  // The channel and the message have to be those that `takeFiles` in windows.ts uses.
  new BroadcastChannel('databases').postMessage('release');
  await expect.poll(() => manager.getTrouble(url)?.reason).toBe('elsewhere');
};

/** Overwrites the middle of every database file. */
async function damageFiles() {
  const root = await navigator.storage.getDirectory();
  const folder = await (await root.getDirectoryHandle('databases')).getDirectoryHandle('.opaque');
  for await (const file of folder.values()) {
    // Empty files are passed over; writing at 4096 would make them grow.
    if (!(file instanceof FileSystemFileHandle) || !(await file.getFile()).size) continue;
    // Without `keepExistingData` the file would start empty and lose all but the new bytes.
    const writable = await file.createWritable({ keepExistingData: true });
    await writable.write({ type: 'write', position: 4096, data: new Uint8Array(4000).fill(7) });
    await writable.close();
  }
}

afterEach(() => manager.reset());

test('a renamed database keeps its rows, and damaged files say so until they are deleted', async () => {
  await start();
  expect(manager.getTrouble(url)).toBeUndefined();
  const { database } = manager.getServerDatabaseAndOperator(url);
  await database.write(
    () =>
      database.get('System').create((row) => {
        row.id = 'kept';
      }),
    'keep',
  );
  // The name of this server's file without its ending.
  const name = 'aHR0cHM6Ly9hLmV4YW1wbGU=';
  await manager.renameDatabase(name, 'other');
  await manager.renameDatabase('other', name);
  await manager.createServerDatabase({ config: { dbName: url, serverUrl: url } });
  expect(await manager.getServerDatabaseAndOperator(url).database.get('System').query().fetchIds()).toEqual(['kept']);

  // The files are given up before they are overwritten, and the reset makes the next start open
  // them anew and come upon the damage.
  await takeFiles();
  await damageFiles();
  await manager.reset();
  await start();
  expect([manager.getTrouble()?.reason, manager.getTrouble(url)?.reason]).toEqual(['damaged', 'damaged']);
  expect(await manager.factoryReset()).toBe(true);
  await manager.init([url]);
  expect([manager.getTrouble()?.reason, manager.getTrouble(url)?.reason]).toEqual([undefined, undefined]);
});
