import { cpSync, readdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { finishApp } from '../scripts/vite/offline_app.ts';

/** Gives a folder in `place` with the built app under another title, whose code has other names. */
export async function buildNewVersion(place: string) {
  const folder = join(place, 'new');
  cpSync('build/test', folder, { recursive: true, filter: (path) => !path.endsWith('.br') });
  const files = readdirSync(folder, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());
  const assets = new Set(files.filter(({ parentPath }) => parentPath.includes('/assets')).map(({ name }) => name));
  for (const { parentPath, name } of files) {
    const file = join(parentPath, name);
    if (/\.(css|html|js)$/.test(name)) {
      const text = readFileSync(file, 'utf8').replace('<title>', '<title>New ');
      writeFileSync(
        file,
        text.replace(/[\w.-]+\.\w+/g, (word) => (assets.has(word) ? `new-${word}` : word)),
      );
    }
    if (assets.has(name)) renameSync(file, join(parentPath, `new-${name}`));
  }
  await finishApp(folder);
  return folder;
}
