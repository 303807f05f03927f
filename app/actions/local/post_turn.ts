import { inTurn } from '@/utils/async/in_turn';

/**
 * Whoever stores posts of a server first reads what is there: counts, stretches without gaps. So they come one after
 * another. Ask the server before, not meanwhile, and never for a turn within a turn.
 */
export const inPostTurn = <T>(serverUrl: string, store: () => Promise<T>): Promise<T> =>
  inTurn(`posts ${serverUrl}`, store);
