import { safeParseJSON } from '@/utils/values';

/** For JSON that the app has stored itself: its shape is taken on trust. There may be none. */
export const parsedAs = <T>(value: unknown) => safeParseJSON(value) as T | undefined;
