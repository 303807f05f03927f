import { Navigation } from '@platform/navigation/navigation';
import { expect, test, vi } from 'vitest';
import { openTestApp } from '@/actions/testing/test_app';
import { IntegrationsManagerSingleton } from '@/managers/integrations_manager';
import { NetworkManagerSingleton as network } from '@/managers/network_manager';
import { selectAttachmentMenuAction } from './integration';

vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_platform')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/utils/log');

const { server, signIn } = openTestApp();

test.each(['before', 'after'])('a menu opens the dialog that comes %s the answer to it', async (order) => {
  await signIn();
  const showModal = vi.spyOn(Navigation, 'showModal').mockReset().mockResolvedValue();
  const answer = { status: 'OK', trigger_id: 'trigger' };
  const send = vi.spyOn(network.getClient(server.url), 'doPostActionWithCookie').mockResolvedValue(answer);
  const dialog = { trigger_id: 'trigger', url: 'https://bot.example', dialog: { title: 'Book the crane' } };
  const manager = IntegrationsManagerSingleton.getManager(server.url);
  const place = { channel_id: 'repairs', team_id: 'harbour', root_id: 'root' };
  const steps = [
    () => manager.setDialog(dialog),
    () => selectAttachmentMenuAction(server.url, 'post', { actionId: 'action', selectedOption: 'crane', place }),
  ];
  if (order === 'after') steps.reverse();

  await steps[0]?.();
  expect(showModal).not.toHaveBeenCalled();
  await steps[1]?.();
  expect(send).toHaveBeenCalledExactlyOnceWith('post', 'action', { cookie: '', selectedOption: 'crane' });
  const opened = { name: 'InteractiveDialog', props: { config: dialog, place, isModal: true } };
  await expect.poll(() => showModal.mock.calls).toEqual([[expect.objectContaining(opened)]]);
  IntegrationsManagerSingleton.reset();
});
