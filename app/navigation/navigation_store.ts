import { Navigation, navigationView } from '@platform/navigation/navigation';
import { distinctUntilChanged, Observable } from 'rxjs';
import { Screens } from '@/constants';
import type { MainPane } from '@/constants/screens';
import { logWarning } from '@/utils/log';

const FRAME_MS = 16;
const REMOVAL_MS = 250;
const PATIENCE_MS = 10_000;

let visibleTab: string = Screens.HOME;
let tabletPane: MainPane = Screens.CHANNEL;
let tosOpen = false;

/** What is open. The lists hold ids, the newest first. */
export const NavigationStoreSingleton = {
  /** Includes the modals. */
  getScreensInStack: (): readonly string[] => Navigation.openIds(),
  getVisibleScreen: (): string | undefined => Navigation.openIds()[0],
  /** Emits the id of the visible screen at once, and then whenever another one is visible. */
  getSubject: (): Observable<string | undefined> =>
    new Observable<string | undefined>((subscriber) => {
      const tell = () => subscriber.next(Navigation.openIds()[0]);
      tell();
      return navigationView.watch(tell);
    }).pipe(distinctUntilChanged()),
  getModalsInStack: (): readonly string[] => Navigation.openModals(),
  getVisibleModal: (): string | undefined => Navigation.openModals()[0],
  hasModalsOpened: () => Navigation.openModals().length > 0,
  /** The tab that the home screen shows. */
  getVisibleTab: () => visibleTab,
  /** What a tablet shows beside the channel list. */
  getTabletPane: () => tabletPane,
  /** Whether the terms of service lie over everything. */
  isToSOpen: () => tosOpen,

  setVisibleTab(name: string) {
    visibleTab = name;
  },

  setTabletPane(name: MainPane) {
    tabletPane = name;
  },

  setToSOpen(open: boolean) {
    tosOpen = open;
  },

  /** Closes all screens too. */
  reset() {
    Navigation.reset();
    visibleTab = Screens.HOME;
    tabletPane = Screens.CHANNEL;
    tosOpen = false;
  },

  // These resolve to true once it is so, or to false after 10 seconds. Each pauses before it looks for the first time.

  waitUntilScreenHasLoaded: (id: string) =>
    waitUntil(() => Navigation.openIds().includes(id), FRAME_MS, `${id} is open`),

  waitUntilScreenIsTop: (id: string) => waitUntil(() => Navigation.openIds()[0] === id, FRAME_MS, `${id} is on top`),

  waitUntilScreensIsRemoved: (id: string) =>
    waitUntil(() => !Navigation.openIds().includes(id), REMOVAL_MS, `${id} is closed`),
};

async function waitUntil(isSo: () => boolean, pause: number, what: string): Promise<boolean> {
  for (let waited = 0; waited < PATIENCE_MS; waited += pause) {
    await new Promise((resolve) => setTimeout(resolve, pause));
    if (isSo()) return true;
  }
  logWarning(`Gave up waiting until ${what}`);
  return false;
}
