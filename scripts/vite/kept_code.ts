import type { Plugin } from 'vite';

/** How Vite names the kind of its links for code that loads later. */
const KIND = 'const scriptRel = ';

/**
 * Lets Chromium use the compiled code that it keeps of scripts that load later, as the service worker's `forChromium`
 * does for those of the page. On a first visit there is none yet.
 */
export function keptCode(): Plugin {
  return {
    name: 'kept-code',
    apply: (_, { command, isSsrBuild }) => command === 'build' && !isSsrBuild,
    transform: {
      filter: { id: /vite\/preload-helper/ },
      handler(code) {
        if (!code.includes(KIND)) this.error(`"${KIND}" isn't in ${code}`);
        const isKept = 'navigator.userAgentData && navigator.serviceWorker?.controller';
        return code.replace(KIND, `${KIND}${isKept} ? "preload" : `);
      },
    },
  };
}
