import { from, type Observable, of, race, timer } from 'rxjs';
import { OnDemand } from '@/utils/async/on_demand';

const PATIENCE_MS = 1000;

export const typesetter = new OnDemand('The typesetter', async () => {
  const { typeset, loadFonts } = await import('./typeset');
  await loadFonts();
  return typeset;
});

/**
 * Emits once, when the typesetter is loaded, has failed to load, or takes too long. A post with a formula waits for it,
 * because its height would change afterwards.
 */
export const awaitTypesetter = (): Observable<unknown> =>
  typesetter.value ? of(undefined) : race(from(typesetter.load()), timer(PATIENCE_MS));
