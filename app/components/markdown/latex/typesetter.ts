import { from, type Observable, of, race, timer } from 'rxjs';
import { OnDemand } from '@/utils/async/on_demand';

const PATIENCE_MS = 1000;

export const typesetter = new OnDemand('The typesetter', async () => {
  const { typeset, loadFonts } = await import('./typeset');
  await loadFonts();
  return typeset;
});

/**
 * Emits once: when the typesetter is there, has failed, or takes too long. Only it knows how high a formula is, so a row
 * that is listed earlier changes its height.
 */
export const awaitTypesetter = (): Observable<unknown> =>
  typesetter.value ? of(undefined) : race(from(typesetter.load()), timer(PATIENCE_MS));
