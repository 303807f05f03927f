interface ScreenEvent {
  componentId: string;
}

interface NavigationEvents {
  /** `NavigationRoot` is drawn for the first time. Listeners that are added later don't hear of it. */
  appLaunched: undefined;
  /** A command was carried out that changes which screens or overlays are open. */
  command: undefined;
  /** A screen other than a modal was closed, by `pop` or by going back. */
  screenPopped: ScreenEvent;
  willAppear: ScreenEvent;
  didAppear: ScreenEvent;
  didDisappear: ScreenEvent;
  buttonPressed: ScreenEvent & { buttonId: string };
}

type Name = keyof NavigationEvents;
type Listener<N extends Name> = (event: NavigationEvents[N]) => void;

const listeners: { [N in Name]: Set<Listener<N>> } = {
  appLaunched: new Set(),
  command: new Set(),
  screenPopped: new Set(),
  willAppear: new Set(),
  didAppear: new Set(),
  didDisappear: new Set(),
  buttonPressed: new Set(),
};

export function listen<N extends Name>(name: N, listener: Listener<N>) {
  listeners[name].add(listener);
  return { remove: () => void listeners[name].delete(listener) };
}

export function emit<N extends Name>(name: N, event: NavigationEvents[N]) {
  for (const listener of [...listeners[name]]) listener(event);
}

export function removeListeners() {
  for (const all of Object.values(listeners)) all.clear();
}
