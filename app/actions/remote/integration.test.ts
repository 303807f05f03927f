import { Navigation } from '@platform/navigation/navigation';
import { expect, test, vi } from 'vitest';
import { openTestApp } from '@/actions/testing/test_app';
import { DatabaseManagerSingleton as databases } from '@/database/manager/database_manager';
import { setCurrentTeamId } from '@/database/operator/system_values';
import { IntegrationsManagerSingleton } from '@/managers/integrations_manager';
import { NetworkManagerSingleton as network } from '@/managers/network_manager';
import { selectAttachmentMenuAction, submitInteractiveDialog } from './integration';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/utils/log');

const { server, signIn } = openTestApp();

test.each(['before', 'after'])('a menu opens the dialog that comes %s the answer to it', async (order) => {
  await signIn();
  const showModal = vi.spyOn(Navigation, 'showModal').mockReset().mockResolvedValue('');
  const answer = { status: 'OK', trigger_id: 'trigger' };
  const send = vi.spyOn(network.getClient(server.url), 'doPostActionWithCookie').mockResolvedValue(answer);
  const dialog = { trigger_id: 'trigger', url: 'https://bot.example', dialog: { title: 'Book the crane' } };
  const manager = IntegrationsManagerSingleton.getManager(server.url);
  const steps = [
    () => manager.setDialog(dialog),
    () => selectAttachmentMenuAction(server.url, 'post', { actionId: 'action', selectedOption: 'crane' }),
  ];
  if (order === 'after') steps.reverse();

  await steps[0]?.();
  expect(showModal).not.toHaveBeenCalled();
  await steps[1]?.();
  expect(send).toHaveBeenCalledExactlyOnceWith('post', 'action', { cookie: '', selectedOption: 'crane' });
  const opened = { name: 'InteractiveDialog', props: { config: dialog, isModal: true } };
  await expect.poll(() => showModal.mock.calls).toEqual([[expect.objectContaining(opened)]]);
  IntegrationsManagerSingleton.reset();
});

test('a dialog is sent with the place that it was opened in', async () => {
  await signIn();
  await setCurrentTeamId(databases.getServerDatabaseAndOperator(server.url).operator, 'team');
  const send = vi.spyOn(network.getClient(server.url), 'submitInteractiveDialog').mockResolvedValue({ error: 'Taken' });
  const submission = { url: 'https://bot.example', submission: { day: 'Monday' } };
  expect(await submitInteractiveDialog(server.url, submission)).toEqual({ data: { error: 'Taken' } });
  expect(send).toHaveBeenCalledWith({ ...submission, channel_id: '', team_id: 'team' });
});
