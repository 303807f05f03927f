import { Freeze } from '@platform/react_native/Freeze';
import { type CSSProperties, createContext, type ReactNode, use, useEffect, useMemo, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useReturningFocus } from './use_returning_focus';
import { whenWhole } from './whole_view';

/** How long a tab may stay unseen on its first visit, in milliseconds. */
const PATIENCE_MS = 300;

type Params = Readonly<Record<string, unknown>>;

interface TabOptions {
  tabBarAccessibilityLabel?: string;
  tabBarButtonTestID?: string;
}

export interface Tab {
  name: string;
  options?: TabOptions;
  /** Called when the tab is first shown. */
  render: () => ReactNode;
}

interface TabEvent {
  type: 'tabPress' | 'tabLongPress';
  /** The key of the tab's route. */
  target: string;
  canPreventDefault?: boolean;
}

type TabListener = (event: TabEvent & { preventDefault: () => void }) => void;

export interface TabNavigation {
  /** Calls the listeners. `defaultPrevented` tells whether one of them has called `preventDefault`. */
  emit(event: TabEvent): { defaultPrevented: boolean };
  /** Shows a tab. The parameters replace those of its last visit. */
  navigate(name: string, params?: Params): void;
  addListener(type: TabEvent['type'], listener: TabListener): { remove(): void };
}

interface TabRoute {
  key: string;
  name: string;
  params?: Params;
}

export interface TabBarProps {
  state: {
    routes: readonly TabRoute[];
    /** The index of the route that shows. */
    index: number;
    /** The routes shown so far, the present one last. */
    history: readonly { key: string }[];
  };
  descriptors: Readonly<Record<string, { options: TabOptions }>>;
  navigation: TabNavigation;
}

interface Props {
  /** One that comes later has no place in the bar: the routes are those of the first drawing. */
  tabs: readonly Tab[];
  renderBar: (bar: TabBarProps) => ReactNode;
}

const TabContext = createContext<{ isFocused: boolean; params?: Params; navigation?: TabNavigation }>({
  isFocused: true,
});

/** What the tab around a component knows: whether it shows, and its parameters. */
export const useTab = () => use(TabContext);

/**
 * Screens side by side, one of them shown. Each is made on its first visit, and rests while it is hidden. Until a new one
 * is whole, the one before stays in view.
 */
export function Tabs({ tabs, renderBar }: Props) {
  const [state, setState] = useState<TabBarProps['state']>(() => ({
    routes: tabs.map(({ name }) => ({ key: name, name })),
    index: 0,
    history: tabs.slice(0, 1).map(({ name }) => ({ key: name })),
  }));
  const navigation = useMemo(() => newNavigation((name, params) => setState((old) => show(old, name, params))), []);
  const seen = useSeenTab(state.history);
  const descriptors = Object.fromEntries(tabs.map(({ name, options = {} }) => [name, { options }]));
  return (
    <View style={styles.all}>
      {tabs.map(({ name, render }, index) => {
        const visited = state.history.some(({ key }) => key === name);
        const isFocused = index === state.index;
        const params = state.routes[index]?.params;
        return (
          visited && (
            <RestingTab
              key={name}
              isFocused={isFocused}
              isSeen={name === seen}
              params={params}
              navigation={navigation}
              render={render}
            />
          )
        );
      })}
      {renderBar({ state, descriptors, navigation })}
    </View>
  );
}

function useSeenTab(history: TabBarProps['state']['history']) {
  const [whole, setWhole] = useState(() => history.map(({ key }) => key));
  const focused = history.at(-1)?.key ?? '';
  useEffect(() => void whenWhole(PATIENCE_MS).then(() => setWhole((old) => [...new Set(old).add(focused)])), [focused]);
  return history.findLast(({ key }) => whole.includes(key))?.key;
}

function show(state: TabBarProps['state'], name: string, params?: Params): TabBarProps['state'] {
  const index = state.routes.findIndex((route) => route.name === name);
  const route = state.routes[index];
  if (!route) return state;
  return {
    routes: state.routes.with(index, { key: route.key, name, params }),
    index,
    history: [...state.history.filter(({ key }) => key !== route.key), { key: route.key }],
  };
}

function newNavigation(navigate: TabNavigation['navigate']): TabNavigation {
  const listeners = { tabPress: new Set<TabListener>(), tabLongPress: new Set<TabListener>() };
  return {
    navigate,
    emit(event) {
      let defaultPrevented = false;
      const preventDefault = () => {
        defaultPrevented = event.canPreventDefault === true;
      };
      for (const listener of [...listeners[event.type]]) listener({ ...event, preventDefault });
      return { defaultPrevented };
    },
    addListener(type, listener) {
      listeners[type].add(listener);
      return { remove: () => void listeners[type].delete(listener) };
    },
  };
}

interface RestingTabProps extends Pick<Tab, 'render'> {
  isFocused: boolean;
  isSeen: boolean;
  params?: Params;
  navigation: TabNavigation;
}

function RestingTab({ isFocused, isSeen, params, navigation, render }: RestingTabProps) {
  const [rests, setRests] = useState(false);
  // Freezes the tab one drawing later, so that it still gets `isFocused: false`.
  useEffect(() => setRests(!isFocused), [isFocused]);
  const context = useMemo(() => ({ isFocused, params, navigation }), [isFocused, params, navigation]);
  const element = useRef<HTMLDivElement>(null);
  useReturningFocus(element, { covered: !isFocused });
  return (
    <div
      ref={element}
      inert={!isFocused}
      tabIndex={-1}
      data-unseen={isFocused && !isSeen}
      style={{ ...tab, ...(!isSeen && (isFocused ? unseen : hidden)) }}
    >
      <Freeze freeze={rests && !isFocused}>
        <TabContext value={context}>{render()}</TabContext>
      </Freeze>
    </div>
  );
}

const tab: CSSProperties = {
  display: 'flex',
  flexDirection: 'column',
  inset: 0,
  outline: 'none',
  position: 'absolute',
};

/** Not hidden, so that a field with `autoFocus` can take the focus at once. */
const unseen: CSSProperties = { opacity: 0, pointerEvents: 'none' };

const hidden: CSSProperties = { visibility: 'hidden' };

const styles = StyleSheet.create({ all: { flex: 1 } });
