export const isFirefox = (): boolean => userAgent().includes('firefox');

/** The number before the first dot of Firefox's version; -1 in other browsers. @public */
export const getFirefoxVersion = (): number => Number(/firefox\/(\d+)\./.exec(userAgent())?.[1] ?? -1);

const userAgent = () => globalThis.navigator?.userAgent?.toLowerCase() ?? '';
