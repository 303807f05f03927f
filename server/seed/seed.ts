import type { Chat } from '@server/chat';
import { Hub } from '@server/live/hub';
import { addRoles } from '@server/role/roles';
import { Store } from '@server/store';
import { addConfig } from '@server/system/config';
import { seedBig } from './big';
import { seedHarbour } from './harbour';
import { addPeople } from './people';
import { seededRandom } from './random';

/** What a server starts with, under the same ids each time. Its messages link to pictures at `siteUrl`. */
export function seed(siteUrl: string, { big = false }: { big?: boolean } = {}) {
  let random = seededRandom(1);
  let clock = Date.now;
  const store = new Store({ random: () => random(), clock: () => clock() });
  const setClock = (time: number) => {
    clock = () => time;
  };
  addRoles(store);
  addConfig(store);
  store.config.SiteURL = siteUrl;
  setClock(Date.now() - 30 * 24 * 60 * 60_000);
  addPeople(store);
  if (big) seedBig(store, random, setClock);
  else seedHarbour(withoutListeners(store), setClock);

  random = Math.random;
  clock = Date.now;
  return store;
}

/** No client is connected yet, so events go nowhere. */
const withoutListeners = (store: Store): Chat => ({
  store,
  settings: { password: '' },
  hub: new Hub({ hears: () => false, onMessage: () => {}, onLoss: () => {}, onPresence: () => {}, version: () => '' }),
});
