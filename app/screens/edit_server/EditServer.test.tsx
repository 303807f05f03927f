/*
 * Follows the renaming of a server through a real form and a test database. One test goes through
 * the stages in order, each starting from the state the last one left: a name that is taken, a
 * failure to store, a form that is unmounted halfway, and at last a successful save.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DatabaseManagerSingleton as manager } from '@/database/manager/database_manager';
import { getServer } from '@/database/queries/app/servers';
import { engine } from '@/database/testing/test_database';
import { getUnsavedForm } from '@/database/unsaved_text';
import { LocaleProvider } from '@/hooks/user_locale';
import { EditServer } from './EditServer';

vi.mock('@/utils/log');

/**
 * The trailing slash is deliberate input for the help text, which has to show 'harbour.example'
 * without scheme or slash.
 */
const [harbour, beach] = ['https://harbour.example/', 'https://beach.example'] as const;

// `EditServer` heeds another server's name only if that server has a `lastActiveAt`, so both are
// made active in turn.
beforeEach(async () => {
  manager.setUp(() => engine);
  await manager.createAppDatabase();
  for (const [serverUrl, displayName] of [
    [harbour, 'Harbour'],
    [beach, 'Beach'],
  ] as const) {
    await manager.createServerDatabase({
      config: { dbName: serverUrl, serverUrl, displayName, identifier: serverUrl },
    });
    await manager.setActiveServerDatabase(serverUrl);
  }
});
afterEach(() => manager.factoryReset());

test('a server takes a name that no other has, and a failure to store it shows', async () => {
  const server = await getServer(harbour);
  if (!server) throw new Error('The server is missing');
  const form = (
    <LocaleProvider locale="en">
      <EditServer closeButtonId="close" componentId="EditServer" server={server} />
    </LocaleProvider>
  );
  const screen = await render(form);
  const field = page.getByRole('textbox', { name: 'Display Name' });
  const save = page.getByRole('button', { name: 'Save' });
  await expect.element(save).toBeDisabled();
  await expect.element(page.getByText('Server: harbour.example', { exact: true })).toBeVisible();

  // Differs from 'Beach' only in case and must still be found.
  await userEvent.fill(field, 'bEACH');
  await save.click();
  await expect.element(field).toHaveAccessibleDescription('You are using this name for another server.');
  await expect.element(save).toBeDisabled();

  // Fails once only, so the save at the end reaches the real method. 'HARBOUR' gets as far as
  // storing: it isn't identical to the current name, and the server it matches is the edited one
  // itself.
  vi.spyOn(manager, 'updateServerDisplayName').mockRejectedValueOnce(new Error('The disk is full'));
  await userEvent.fill(field, 'HARBOUR');
  await save.click();
  await expect.element(field).toHaveAccessibleDescription('The disk is full');

  await userEvent.fill(field, 'Home port');
  await screen.unmount(); // as when a link carries the form off
  await render(form);
  await expect.element(field).toHaveValue('Home port');
  await save.click();
  await expect.poll(async () => (await getServer(harbour))?.displayName).toBe('Home port');
  // The text kept for the form must be gone after the save, or it would fill the field next time.
  await expect.poll(() => getUnsavedForm('', `server name ${harbour}`)).toBeUndefined();
});
