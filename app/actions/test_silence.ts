// A server that doesn't speak up by itself, for tests. It stands alone, since what it replaces is loaded by nearly all:
//
//   vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/test_silence')).silence);

export const silence = {
  WebsocketManagerSingleton: { createClient() {}, getClient() {}, async initializeClient() {} },
};
