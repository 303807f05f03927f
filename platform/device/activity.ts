/** Where other apps post what they share, and where the page for it stands. */
export const SHARE_ADDRESS = '/share';

/** What this page is: the app, or the one that takes in what another app shares. */
export const getCurrentActivityName = () =>
  globalThis.location?.pathname === SHARE_ADDRESS ? 'ShareActivity' : 'MainActivity';
