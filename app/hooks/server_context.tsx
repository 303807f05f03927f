import { type ComponentType, createContext, type ReactNode, use } from 'react';

interface ServerContextValue {
  displayName: string;
  /** Identifies the server throughout the app. */
  url: string;
}

const ServerContext = createContext<ServerContextValue>({ displayName: '', url: '' });

/** Provides the server that `useServerUrl` and `useServerDisplayName` return inside. */
export function ServerUrlProvider({ server, children }: { server: ServerContextValue; children: ReactNode }) {
  return <ServerContext value={server}>{children}</ServerContext>;
}

export const useServerUrl = (): string => use(ServerContext).url;

export const useServerDisplayName = (): string => use(ServerContext).displayName;

/** Passes the server's URL to a component that takes it as a prop. */
export function withServerUrl<Props extends { serverUrl: string }>(Component: ComponentType<Props>) {
  return function ServerUrlComponent(props: Omit<Props, 'serverUrl'>) {
    const all = { ...props, serverUrl: useServerUrl() } as Props;
    return <Component {...all} />;
  };
}
