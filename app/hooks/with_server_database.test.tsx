/*
 * Renders screens wrapped by `withServerDatabase` on databases that the manager opens with the
 * test engine, and reads what they show from the container's text. `View` joins what it gets from
 * the surrounding providers into one line, so a single comparison covers server, language and
 * theme. The tests log servers in, change records through the operator or the manager, and poll
 * after a change, because it reaches the screen some time later.
 */
import { useIntl } from 'react-intl';
import { Text } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { DatabaseManagerSingleton as manager } from '@/database/manager/database_manager';
import { setCurrentTeamId, setCurrentUserId } from '@/database/operator/system_values';
import { engine } from '@/database/testing/test_database';
import { apiUser } from '@/database/testing/test_records';
import { EphemeralStoreSingleton } from '@/state/ephemeral_store';
import { useTheme } from '@/theme/theme_context';
import { useServerDisplayName, useServerUrl } from './server_context';
import { withServerDatabase } from './with_server_database';

// The keys also decide which locales the app supports, so here these are "en" and "de". One German
// text is enough to tell the languages apart.
vi.mock('@/i18n/catalogue/chunks', () => ({
  chunks: { './de.json': async () => ({ 'account.logout': 'Abmelden' }) },
}));

const first = 'https://a.example';
const second = 'https://b.example';

function View({ title }: { title: string }) {
  const { formatMessage, locale } = useIntl();
  const texts = formatMessage({ id: 'account.logout' });
  return <Text>{[title, useServerDisplayName(), useServerUrl(), locale, useTheme().type, texts].join(' | ')}</Text>;
}
/**
 * Both wrap the same view, so a difference between them comes from `followsActive` alone.
 */
const Home = withServerDatabase(View, { followsActive: true });
const Form = withServerDatabase(View);

/**
 * The server that logs in last becomes the active one, so the order of the calls decides which one
 * `Home` shows.
 */
const logIn = async (serverUrl: string, displayName: string) => {
  const config = { dbName: serverUrl, displayName, identifier: displayName, serverUrl };
  const server = await manager.createServerDatabase({ config });
  await manager.setActiveServerDatabase(serverUrl);
  if (!server) throw new Error(`${serverUrl} didn't open`);
  return server;
};

beforeEach(async () => {
  manager.setUp(() => engine);
  await manager.init([]);
});
// The store and the manager are singletons, so servers or a theme left by one test would show up
// in the next.
afterEach(async () => {
  EphemeralStoreSingleton.reset();
  await manager.factoryReset();
  await manager.reset();
});

test("the home screen follows the active server, its name, and its user's language and theme", async () => {
  // Beta is logged in first so that it is there to fall back on when Alpha is deleted.
  await logIn(second, 'Beta');
  const { operator } = await logIn(first, 'Alpha');
  const screen = await render(<Home title="Home" />);
  // Without arguments this expects an empty container, which is what the wrapper leaves when no
  // server is active.
  const shows = (...texts: string[]) =>
    expect.poll(() => screen.container.textContent).toBe(texts.length ? ['Home', ...texts].join(' | ') : '');
  await shows('Alpha', first, 'en', 'Dudad', 'Log out');

  await operator.handleUsers({ users: [apiUser('me', { locale: 'de' })], prepareRecordsOnly: false });
  await setCurrentUserId(operator, 'me');
  // The theme preference below carries this team's id as its `name`.
  await setCurrentTeamId(operator, 'team');
  await shows('Alpha', first, 'de', 'Dudad', 'Abmelden');

  const choose = (theme: object) => {
    const preference = { user_id: 'me', category: 'theme', name: 'team', value: JSON.stringify(theme) };
    return operator.handlePreferences({ preferences: [preference], prepareRecordsOnly: false });
  };
  await choose({ type: 'Onyx' });
  // Both choices have the same user, category and name, so the later one counts. Its theme is
  // shown with the type "Indigo".
  await choose({ type: 'Vorlinde Dark' });
  await shows('Alpha', first, 'de', 'Indigo', 'Abmelden');
  await expect.poll(() => EphemeralStoreSingleton.theme?.sidebarBg).toBe('#151e32');

  // The URL is the `key` of the providers, so a new name redraws the screen without creating it
  // anew.
  await manager.updateServerDisplayName(first, 'Aleph');
  await shows('Aleph', first, 'de', 'Indigo', 'Abmelden');
  // `Home` moves on to the remaining server. Beta has no user here, so language and theme return
  // to "en" and "Dudad".
  await manager.deleteServerDatabase(first);
  await shows('Beta', second, 'en', 'Dudad', 'Log out');
  await manager.deleteServerDatabase(second);
  await shows();
});

test('a form stays with the server that it was opened for', async () => {
  await logIn(first, 'Alpha');
  const screen = await render(
    <>
      <Home title="Home" />
      <Form title=" Form" />
    </>,
  );
  // Takes the URLs in the order of the page, `Home` before `Form`. With no URL at all `match`
  // gives null, which doesn't equal an empty list.
  const shows = (...urls: string[]) =>
    expect.poll(() => screen.container.textContent?.match(/https:\S+/g)).toEqual(urls);
  await shows(first, first);
  await logIn(second, 'Beta');
  await shows(second, first);
  // `Form` looks for its own URL among the servers, no longer finds it and draws nothing, so one
  // URL is left.
  await manager.deleteServerDatabase(first);
  await shows(second);
});
