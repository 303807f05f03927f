import { test, vi } from 'vitest';
import { login } from '@/actions/remote/session';
import { MemoryEngine } from '@/database/engine/memory_engine';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { notIn, where } from '@/database/objects/conditions';
import { prepareCategoriesAndCategoriesChannels } from '@/database/queries/category';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import { setLogSink } from '@/utils/log';
import { ChatServer } from '../../../../server/chat_server';
import { handleReconnect } from './reconnect';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/test_platform')).keychain);
vi.mock('@platform/websocket/relay_socket', async () => (await import('@/actions/test_sockets')).sockets);
test('big', async () => {
  vi.stubGlobal('navigator', {});
  const server = new ChatServer('secret', { control: true, big: true }).createServer();
  await new Promise<void>((r) => server.listen(0, '127.0.0.1', r));
  const a = server.address();
  const url = `http://127.0.0.1:${typeof a === 'object' ? a?.port : ''}`;
  const engine = await MemoryEngine.create();
  DatabaseManagerSingleton.setUp(() => engine);
  await DatabaseManagerSingleton.createAppDatabase();
  await NetworkManagerSingleton.createClient(url);
  setLogSink((l, t) => {
    if (/Process|BATCHING|error/.test(t)) console.log(l, t.slice(0, 200));
  });
  await login(url, { loginId: 'ann', password: 'secret', config: { DiagnosticId: 'x' }, serverDisplayName: 'x' });
  for (const round of ['first', 'second', 'third']) {
    let last = performance.now();
    let longest = 0;
    const t = setInterval(() => {
      const n = performance.now();
      longest = Math.max(longest, n - last);
      last = n;
    }, 1);
    const s = performance.now();
    const error = await handleReconnect(url);
    console.log(round, Math.round(performance.now() - s), 'ms, longest block', Math.round(longest), error);
    clearInterval(t);
    await new Promise((r) => setTimeout(r, 3000));
  }
  {
    const { operator, database } = DatabaseManagerSingleton.getServerDatabaseAndOperator(url);
    const client = NetworkManagerSingleton.getClient(url);
    const channels = await client.getAllChannelsFromAllTeams(0, false);
    const memberships: any[] = [];
    for (let p = 0; ; p++) {
      const m = await client.getAllMyChannelMembersFromAllTeams(p, 200);
      memberships.push(...m);
      if (m.length < 200) break;
    }
    const cats = (
      await Promise.all(
        [...new Set(channels.flatMap((c: any) => c.team_id || []))].map((t: any) => client.getCategories('me', t)),
      )
    ).flatMap((a: any) => a.categories);
    const time = async (n: string, f: () => Promise<any>) => {
      const s = performance.now();
      const r = await f();
      console.log(n, Math.round(performance.now() - s), r?.length);
    };
    for (let i = 0; i < 2; i++) {
      await time('channel', () => operator.handleChannel({ channels }));
      await time('info', () =>
        operator.handleChannelInfo({
          channelInfos: channels.map((c: any) => ({ id: c.id, header: c.header, purpose: c.purpose })),
        }),
      );
      await time('membership', () => operator.handleChannelMembership({ channelMemberships: memberships }));
      await time('my', () => operator.handleMyChannel({ channels, myChannels: memberships, isCRTEnabled: true }));
      await time('settings', () => operator.handleMyChannelSettings({ settings: memberships }));
      await time('categories', () => operator.handleCategories({ categories: cats }));
      await time('all categories', () => prepareCategoriesAndCategoriesChannels(operator, cats, true));
      await time('deletion', () =>
        database
          .get('Channel')
          .query(where('id', notIn(channels.map((c: any) => c.id))))
          .fetch(),
      );
    }
  }
  const { database } = DatabaseManagerSingleton.getServerDatabaseAndOperator(url);
  for (const t of ['Channel', 'MyChannel', 'User', 'Post', 'CategoryChannel'])
    console.log(t, await database.select(`select count(*) c from ${t}`));
  server.close().closeAllConnections();
}, 120000);
