import type { Plugin } from 'vite';

/** How Vite names the kind of its links for code that loads later. */
const KIND = 'const scriptRel = ';

/** The files that each start runs. */
const AT_START = /^(react|start|home|login_home)$/;

/**
 * Lets Chromium use the compiled code that it keeps, in place of compiling the app anew at each start.
 *
 * Of a module it keeps only the functions that were compiled before it first ran, unless the file begins with
 * `allFunctionsCalledOnLoad`: https://v8.dev/blog/explicit-compile-hints
 *
 * And it looks for what it has kept only if a link has asked for the file as for a plain script. The service worker's
 * `putPage` gives the page such links once something is kept, and code that loads later follows them.
 */
export function keptCode(): Plugin {
  return {
    name: 'kept-code',
    apply: (_, { command, isSsrBuild }) => command === 'build' && !isSsrBuild,
    transform: {
      filter: { id: /vite\/preload-helper/ },
      handler(code) {
        if (!code.includes(KIND)) this.error(`"${KIND}" isn't in ${code}`);
        const isKept = `document.querySelector('link[rel="preload"][as="script"]')`;
        return code.replace(KIND, `${KIND}${isKept} ? "preload" : `);
      },
    },
    generateBundle: {
      order: 'post', // after Vite's own first line
      handler(_, bundle) {
        for (const file of Object.values(bundle)) {
          if (file.type === 'chunk' && AT_START.test(file.name)) {
            file.code = `//# allFunctionsCalledOnLoad\n${file.code}`;
          }
        }
      },
    },
  };
}
