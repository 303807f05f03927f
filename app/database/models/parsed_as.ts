import { safeParseJSON } from '@/utils/values';

/**
 * Parses JSON that the app has stored itself, so its shape isn't checked. Gives undefined for a text that isn't JSON.
 */
export const parsedAs = <T>(value: unknown) => safeParseJSON(value) as T | undefined;
