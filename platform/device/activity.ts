/** Other apps post to this path what they share. The page that takes it in has the same path. */
export const SHARE_ADDRESS = '/share';

/** "MainActivity" on the app's own page, "ShareActivity" on the page that takes in what another app shares. */
export const getCurrentActivityName = () =>
  globalThis.location?.pathname === SHARE_ADDRESS ? 'ShareActivity' : 'MainActivity';
