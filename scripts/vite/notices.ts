import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';

/**
 * Packages whose fonts, icons, data or worker code the app hands out, though none of its own modules comes from them.
 */
const UNSEEN = [
  '@embedpdf/fonts-sc',
  '@expo-google-fonts/arimo',
  '@expo-google-fonts/nanum-gothic',
  '@expo-google-fonts/noto-emoji',
  '@expo-google-fonts/noto-sans-devanagari',
  '@expo-google-fonts/noto-sans-thai',
  '@expo-google-fonts/tinos',
  '@fontsource/metropolis',
  '@fontsource/open-sans',
  '@mdi/svg',
  '@resvg/resvg-wasm',
  '@sqlite.org/sqlite-wasm',
  'dejavu-fonts-ttf',
  'entities',
  'htmlparser2',
  'mime-db',
];

/**
 * Notices of data that was copied into the repository, and of what comes from packages without a licence file for it.
 */
const WRITTEN = ['app/utils/emoji/LICENSE', 'scripts/vite/more_notices.txt'];

const PACKAGE_FOLDER = /^.*node_modules\/(@[^/]+\/)?[^/]+/;

/** Adds "notices.txt" to the built app: the licence of everything in it that others have made. */
export const notices = (): Plugin => ({
  name: 'notices',
  apply: (_, { command, isSsrBuild }) => command === 'build' && !isSsrBuild,
  generateBundle(_, bundle) {
    const modules = Object.values(bundle).flatMap((file) => (file.type === 'chunk' ? file.moduleIds : []));
    const bundled = modules.flatMap((id) => PACKAGE_FOLDER.exec(id.replace('\0', ''))?.[0] ?? []);
    const folders = new Set([...bundled, ...UNSEEN.map((name) => join('node_modules', name))]);
    const texts = [...new Set([...folders].map(noticeOf))].sort();
    const written = WRITTEN.map((file) => readFileSync(file, 'utf8').trim());
    const source = [...texts, ...written].join(`\n\n${'='.repeat(80)}\n\n`);
    this.emitFile({ type: 'asset', fileName: 'notices.txt', source });
  },
});

function noticeOf(folder: string): string {
  const { name, version, license } = JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));
  const files = readdirSync(folder).filter((file) => /^(licen[cs]e|notice)/i.test(file));
  const texts = files.map((file) => readFileSync(join(folder, file), 'utf8').trim());
  return [`${name} ${version}${license ? ` (${license})` : ''}`, ...texts].join('\n\n');
}
