import { type ComponentType, createContext, type ReactNode, use } from 'react';

interface ServerContextValue {
  displayName: string;
  /** By which the server is known everywhere. */
  url: string;
}

const ServerContext = createContext<ServerContextValue>({ displayName: '', url: '' });

/** The server that everything inside shows. */
export function ServerUrlProvider({ server, children }: { server: ServerContextValue; children: ReactNode }) {
  return <ServerContext value={server}>{children}</ServerContext>;
}

export const useServerUrl = (): string => use(ServerContext).url;

export const useServerDisplayName = (): string => use(ServerContext).displayName;

/** For components that take the URL as a prop. */
export function withServerUrl<Props extends { serverUrl: string }>(Component: ComponentType<Props>) {
  return function ServerUrlComponent(props: Omit<Props, 'serverUrl'>) {
    const all = { ...props, serverUrl: useServerUrl() } as Props;
    return <Component {...all} />;
  };
}
