export const isFirefox = (): boolean => Boolean(globalThis.navigator?.userAgent?.toLowerCase().includes('firefox'));
