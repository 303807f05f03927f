import type { Plugin } from 'vite';
import { END_OF_SCRIPT, loadWhole } from '../../platform/device/whole_code.ts';

const IMPORT = /\bimport\((["'])[^"']+\1\)/g;

/**
 * Lets every `import()` of the app try again while the code can't be fetched: it becomes
 * `loadPatiently(() => import())`. Languages are left out, since English stands in for them.
 */
export const patientImports = (): Plugin => ({
  name: 'patient-imports',
  apply: (_, { command, isSsrBuild }) => command === 'build' && !isSsrBuild,
  transform: {
    filter: { id: /\/(app|platform)\/[^?]*\.tsx?$/, code: /\bimport\(/ },
    handler: (code) => ({
      code: `import { loadPatiently as fetchCode } from '@platform/device/load_patiently';
${code.replace(IMPORT, 'fetchCode(() => $&)')}`,
      map: null,
    }),
  },
});

/** What Vite puts around each `import()`. It gets the names of all files that are needed. */
const OWN_LOADER = 'export const __vitePreload =';

/** Lets `loadWhole` watch over every `import()`. */
export const wholeImports = (): Plugin => ({
  name: 'whole-imports',
  apply: (_, { command, isSsrBuild }) => command === 'build' && !isSsrBuild,
  transform: {
    filter: { id: /vite\/preload-helper/ },
    handler(code) {
      if (!code.includes(OWN_LOADER)) this.error(`"${OWN_LOADER}" isn't in ${code}`);
      return `import { ${loadWhole.name} } from '/platform/device/whole_code.ts';
${code.replace(OWN_LOADER, 'const preload =')};
${OWN_LOADER} (load, files) => ${loadWhole.name}(() => preload(load, files), files);`;
    },
  },
  generateBundle(_, bundle) {
    for (const file of Object.values(bundle)) {
      if (file.type === 'chunk' && !file.isEntry && !END_OF_SCRIPT.test(file.code))
        this.error(`${file.fileName} would never count as whole`);
    }
  },
});
