import { cpSync, existsSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { report } from './report';

/** It lists the contents of all other files, so it changes with any of them. */
const MARK = 'service_worker.js';

/**
 * Keeps a copy of the build that the host serves, and gives the folder of the build before it. Pages that were opened
 * before an update go on loading their code from there.
 */
export function keepBuild(build: string, store: string) {
  const latest = join(store, 'latest');
  const former = join(store, 'former');
  const unfinished = join(store, 'unfinished');
  const markIn = (folder: string) => existsSync(join(folder, MARK)) && readFileSync(join(folder, MARK), 'utf8');
  if (markIn(latest) === markIn(build)) return former;
  try {
    rmSync(unfinished, { recursive: true, force: true });
    cpSync(build, unfinished, { recursive: true });
    if (existsSync(latest)) {
      rmSync(former, { recursive: true, force: true });
      renameSync(latest, former);
    }
    renameSync(unfinished, latest);
    return former;
  } catch (error) {
    report('This build can’t be kept for pages that are open during the next update', error);
    rmSync(unfinished, { recursive: true, force: true }); // the disk may be full
    return existsSync(latest) ? latest : former;
  }
}
