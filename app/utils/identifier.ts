import { randomUUID } from '@platform/device/random_uuid';

/** A new random id, after "prefix-" when there is a prefix. */
export const generateId = (prefix = '') => (prefix ? `${prefix}-${randomUUID()}` : randomUUID());
