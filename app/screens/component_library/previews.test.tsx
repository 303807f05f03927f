/*
 * Compares the whole component library with stored pictures, once for every theme at phone and at
 * tablet width. One test server with stubbed requests is shared by all runs, so the same people
 * and portrait appear each time. A run makes room, renders the previews in the theme, waits for
 * loaded data and then compares.
 */
import { View } from 'react-native';
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';
import { cdp, page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { openTestServer } from '@/components/testing/test_server';
import { Preferences } from '@/constants';
import { apiUser } from '@/database/testing/test_records';
import { drawPortrait, findChangedParts, holdStill, makeRoom } from '@/screens/testing/test_pictures';
import { previews } from './previews';

const PHONE = 390;
const TABLET = 1024;

let server: Awaited<ReturnType<typeof openTestServer>>;

beforeAll(async () => {
  holdStill();
  server = await openTestServer();
  const portrait = drawPortrait();
  server.client.getAbsoluteUrl = () => portrait;
  // Only the first page holds users. Later pages are empty, so a list that loads page by page
  // comes to an end.
  server.client.getProfiles = async ({ page } = {}) => (page ? [] : ['ann', 'bea', 'cat'].map((id) => apiUser(id)));
  const users = [apiUser('me', { status: 'online' })];
  await server.operator.handleUsers({ users, prepareRecordsOnly: false });
});
// Restores the phone's size after each run, so that a tablet's width doesn't carry over into what
// follows.
afterEach(async () => {
  await cdp().send('Emulation.clearDeviceMetricsOverride');
  await page.viewport(PHONE, 844);
});
afterAll(() => server.close());

/** To renew a picture on purpose, delete it and run the test twice: the first run fails and writes the new picture. */
test.each(
  Object.entries(Preferences.THEMES).flatMap(([name, theme]) => [
    { name: `${name}_phone`, theme, width: PHONE },
    { name: `${name}_tablet`, theme, width: TABLET },
  ]),
)(
  'components look as in the picture $name',
  async ({ name, theme, width }) => {
    // Done before rendering, so that the components are laid out at the final width from the
    // start.
    await makeRoom(width, 10_000);
    const screen = await render(
      server.frame(
        <View style={{ backgroundColor: theme.centerChannelBg, padding: 10 }} testID="previews">
          {Object.entries(previews).map(([component, Preview]) => (
            <View key={component} style={{ paddingBottom: 10 }} testID={component}>
              <Preview />
            </View>
          ))}
        </View>,
        theme,
      ),
    );
    // "cat" is among the users that the stubbed request returns, so its appearance shows that they
    // have arrived. A picture taken earlier could catch the list still empty.
    await expect.element(screen.getByText('cat')).toBeVisible();
    expect(await findChangedParts(name, screen.getByTestId('previews').element())).toEqual([]);
  },
  60_000,
);
