export const version = '1.0.0';
/** The day and the commit of the code. The build writes it into the page (`scripts/vite/offline_app.ts`). */
export const buildNumber = globalThis.document?.documentElement.dataset.build ?? '1';
