export const isFirefox = (): boolean => userAgent().includes('firefox');

/** The major version of Firefox, or -1 in any other browser. */
export const getFirefoxVersion = (): number => Number(/firefox\/(\d+)\./.exec(userAgent())?.[1] ?? -1);

const userAgent = () => globalThis.navigator?.userAgent?.toLowerCase() ?? '';
