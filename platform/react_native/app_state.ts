/*
 * Derives the app's state from the page's visibility and focus, and tells listeners when it
 * changes. The state is computed anew at each reading; `known` and `focused` hold what was last
 * noticed, so that several browser events for one change cause one call. The first subscription
 * starts the watching, which `reset` doesn't end.
 */
import type { AppStateStatus } from 'react-native';
import { Platform } from './platform';

interface Events {
  change: [AppStateStatus];
  blur: [];
  focus: [];
  memoryWarning: [];
}
type Listeners = { [Name in keyof Events]: Set<(...values: Events[Name]) => void> };

const listeners: Listeners = { change: new Set(), blur: new Set(), focus: new Set(), memoryWarning: new Set() };
let watching = false;
let pageHidden = false;
let known: AppStateStatus = 'active';
let focused = true;

/** Whether the app is in front. An iPhone calls a visible app without the focus "inactive"; others report "blur". */
export const AppState = {
  isAvailable: true,

  get currentState(): AppStateStatus {
    if (!globalThis.document) return 'active';
    if (pageHidden || document.visibilityState === 'hidden') return 'background';
    return Platform.OS === 'ios' && !document.hasFocus() ? 'inactive' : 'active';
  },

  addEventListener<Name extends keyof Events>(name: Name, listener: (...values: Events[Name]) => void) {
    // Comes first, so that the state of this moment is the one that later changes are compared
    // with.
    watch();
    listeners[name].add(listener);
    return { remove: () => void listeners[name].delete(listener) };
  },

  reset() {
    for (const all of Object.values(listeners)) all.clear();
  },
};

function watch() {
  if (watching || !globalThis.document) return;
  watching = true;
  known = AppState.currentState;
  focused = hasFocus();
  document.addEventListener('visibilitychange', report);
  window.addEventListener('focus', report);
  window.addEventListener('blur', report);
  window.addEventListener('pagehide', () => turnPage(true));
  window.addEventListener('pageshow', () => turnPage(false));
}

function turnPage(hidden: boolean) {
  pageHidden = hidden;
  report();
}

function report() {
  const state = AppState.currentState;
  if (state !== known) {
    known = state;
    // Goes through a copy, since a listener added during the loop would otherwise be called in the
    // same round.
    for (const listener of [...listeners.change]) listener(state);
  }
  const focus = hasFocus();
  if (focus === focused) return;
  focused = focus;
  // `focused` is updated on every platform, but only Android's listeners hear of it.
  if (Platform.OS === 'android') for (const listener of [...listeners[focus ? 'focus' : 'blur']]) listener();
}

/**
 * A page in the background counts as unfocused, even if the document still claims the focus.
 */
const hasFocus = () => AppState.currentState !== 'background' && document.hasFocus();
