import { BehaviorSubject, type Observable } from 'rxjs';
import { Screens } from '@/constants';
import type { MainPane } from '@/constants/screens';
import { logWarning } from '@/utils/log';

const FRAME_MS = 16;
const REMOVAL_MS = 250;
const PATIENCE_MS = 10_000;

let screensInStack: string[] = [];
let modalsInStack: string[] = [];
let visibleTab: string = Screens.HOME;
let tabletPane: MainPane = Screens.CHANNEL;
let tosOpen = false;
const subject = new BehaviorSubject<string | undefined>(undefined);

/** The ids of the open screens and modals, the newest first. Only `registerNavigationListeners` changes these lists. */
export const NavigationStoreSingleton = {
  /** Includes the modals. */
  getScreensInStack: (): readonly string[] => screensInStack,
  getVisibleScreen: (): string | undefined => screensInStack[0],
  getModalsInStack: (): readonly string[] => modalsInStack,
  getVisibleModal: (): string | undefined => modalsInStack[0],
  hasModalsOpened: () => modalsInStack.length > 0,
  /** The tab that the home screen shows. */
  getVisibleTab: () => visibleTab,
  /** What a tablet shows beside the channel list. */
  getTabletPane: () => tabletPane,
  /** Whether the terms of service lie over everything. */
  isToSOpen: () => tosOpen,
  /** The visible screen, now and from now on. */
  getSubject: (): Observable<string | undefined> => subject.asObservable(),

  addScreenToStack(id: string) {
    NavigationStoreSingleton.removeScreenFromStack(id);
    screensInStack = [id, ...screensInStack];
    subject.next(id);
  },

  addModalToStack(id: string) {
    NavigationStoreSingleton.removeModalFromStack(id);
    NavigationStoreSingleton.addScreenToStack(id);
    modalsInStack = [id, ...modalsInStack];
  },

  removeScreenFromStack(id: string) {
    if (!screensInStack.includes(id)) return;
    screensInStack = screensInStack.filter((other) => other !== id);
    subject.next(screensInStack[0]);
  },

  /** Also removes everything above the modal. */
  removeModalFromStack(id: string) {
    const closed = [id, ...screensInStack.slice(0, screensInStack.indexOf(id) + 1)];
    screensInStack = screensInStack.filter((other) => !closed.includes(other));
    modalsInStack = modalsInStack.filter((other) => !closed.includes(other));
  },

  popTo(id: string) {
    if (!screensInStack.includes(id)) return;
    screensInStack = screensInStack.slice(screensInStack.indexOf(id));
    subject.next(id);
  },

  /** Called for a new root, which closes the modals too. */
  clearScreensFromStack() {
    screensInStack = [];
    modalsInStack = [];
    subject.next(undefined);
  },

  setVisibleTab(name: string) {
    visibleTab = name;
  },

  setTabletPane(name: MainPane) {
    tabletPane = name;
  },

  setToSOpen(open: boolean) {
    tosOpen = open;
  },

  reset() {
    NavigationStoreSingleton.clearScreensFromStack();
    visibleTab = Screens.HOME;
    tabletPane = Screens.CHANNEL;
    tosOpen = false;
  },

  // These resolve to true once it is so, or to false after 10 seconds. Each pauses before it looks for the first time.

  waitUntilScreenHasLoaded: (id: string) => waitUntil(() => screensInStack.includes(id), FRAME_MS, `${id} is open`),

  waitUntilScreenIsTop: (id: string) => waitUntil(() => screensInStack[0] === id, FRAME_MS, `${id} is on top`),

  waitUntilScreensIsRemoved: (id: string) =>
    waitUntil(() => !screensInStack.includes(id), REMOVAL_MS, `${id} is closed`),
};

async function waitUntil(isSo: () => boolean, pause: number, what: string): Promise<boolean> {
  for (let waited = 0; waited < PATIENCE_MS; waited += pause) {
    await new Promise((resolve) => setTimeout(resolve, pause));
    if (isSo()) return true;
  }
  logWarning(`Gave up waiting until ${what}`);
  return false;
}
