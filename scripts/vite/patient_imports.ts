import type { Plugin } from 'vite';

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
