import { OnDemand } from '@/utils/on_demand';

export const typesetter = new OnDemand('The typesetter', async () => {
  const { typeset, loadFonts } = await import('./typeset');
  await loadFonts();
  return typeset;
});
