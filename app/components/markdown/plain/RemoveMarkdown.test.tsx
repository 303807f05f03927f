/*
 * Renders `RemoveMarkdown` in a browser, inside the frame of a test server whose database knows
 * one user, and compares the text that remains.
 */
import { Text } from 'react-native';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { openTestServer } from '@/components/testing/test_server';
import { newRecord, save } from '@/database/testing/test_database';
import { RemoveMarkdown } from './RemoveMarkdown';

let server: Awaited<ReturnType<typeof openTestServer>>;

beforeEach(async () => {
  server = await openTestServer();
  await save(server.database, newRecord(server.database, 'User', { id: 'u1', username: 'ann' }));
});
afterEach(() => server.close());

test.each([
  ['**Maintenance** _tonight_\nfrom [8](https://example.com)', 'Maintenance tonight from 8'],
  ['- gone\n\n# One\n\n> gone\n\n`two` ![gone](/a.png)#tag', 'One two #tag'],
  ['Bring:\n- **rope**\n- buoys\n\n```\nahoy\n```\n> ![two](/a.png)', 'Bring: rope buoys ahoy\n two', true],
  ['@Ann. @team.all @allsorts :smile: ~boats', '@ann. @team.all @allsorts :smile: ~boats'],
])('%j reads %j', async (value, text, enableAllWords = false) => {
  const screen = await render(
    server.frame(
      <Text>
        <RemoveMarkdown value={value} enableAllWords={enableAllWords} />
      </Text>,
    ),
  );
  // The scope comes from database queries, so the text may appear only some time after `render`
  // resolves.
  await expect.poll(() => screen.container.textContent).toBe(text);
});
