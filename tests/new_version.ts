/*
 * Makes a second version of the built app, to be served in place of the first. File names and the
 * references to them change together, so nothing of the old assets is found under its old name.
 */
import { cpSync, readdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { finishApp } from '../scripts/vite/offline_app.ts';

/** Gives the folder `name` in `place` with the built app under another title, whose code has other names. */
export async function buildNewVersion(place: string, name = 'new') {
  const folder = join(place, name);
  // Compressed copies would still hold the old names.
  cpSync('build/test', folder, { recursive: true, filter: (path) => !path.endsWith('.br') });
  const files = readdirSync(folder, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());
  const assets = new Set(files.filter(({ parentPath }) => parentPath.includes('/assets')).map(({ name }) => name));
  for (const { parentPath, name: fileName } of files) {
    const file = join(parentPath, fileName);
    if (/\.(css|html|js)$/.test(fileName)) {
      const text = readFileSync(file, 'utf8').replace('<title>', '<title>New ');
      // With the name "new", a mention of the asset `main.js` becomes `new-main.js`. Words that
      // name no asset stay.
      writeFileSync(
        file,
        text.replace(/[\w.-]+\.\w+/g, (word) => (assets.has(word) ? `${name}-${word}` : word)),
      );
    }
    if (assets.has(fileName)) renameSync(file, join(parentPath, `${name}-${fileName}`));
  }
  // Has to follow the renaming, as it works on the finished folder.
  await finishApp(folder);
  return folder;
}
