/** Shows the names of the stored channels with the least that a page can do. `start` compares the app with it. */
import type { Calls, Equipment, Method, Notice, Reply, Request } from '@/database/engine/protocol';

const worker = new Worker(new URL('../../app/database/engine/sqlite.worker.ts', import.meta.url), { type: 'module' });
let lastId = 0;

const call = <M extends Method>(method: M, ...args: Parameters<Calls[M]>) =>
  new Promise<ReturnType<Calls[M]>>((resolve) => {
    const id = ++lastId;
    worker.addEventListener('message', ({ data }: MessageEvent<Reply | Notice>) => {
      if ('id' in data && data.id === id) resolve(data.value as ReturnType<Calls[M]>);
    });
    worker.postMessage({ id, method, args } satisfies Request);
  });

worker.postMessage({ sqlite: undefined } satisfies Equipment);
const file = (await call('list')).find((name) => name !== 'app.db') ?? '';
await call('open', 1, file);
for (const [name] of await call('select', 1, 'select display_name from Channel order by display_name', [])) {
  document.body.appendChild(document.createElement('button')).textContent = String(name);
}
