/**
 * Gives a random UUID from the platform's `crypto`, which browsers offer only in secure contexts.
 */
export const randomUUID = (): string => crypto.randomUUID();
