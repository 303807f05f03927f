import { Clipboard } from '@platform/media/clipboard';
import { Share } from '@platform/media/share';
import { alertQueue } from '@platform/react_native/alert';
import { expect, test, vi } from 'vitest';
import * as snackBar from '@/navigation/snack_bar';
import * as files from '@/utils/file/file_cache';
import { setLogSink } from '@/utils/log';
import { About } from './about/About';
import { AdvancedSettings } from './advanced/AdvancedSettings';
import { Settings } from './Settings';
import { openSettingsServer, SCREEN } from './testing/test_settings';

vi.mock('@/navigation/snack_bar', { spy: true });
vi.mock('@/utils/file/file_cache', { spy: true });
setLogSink(() => {});

test('a server without a name goes by the user’s name for it, and offers help only at a web address', async () => {
  const server = await openSettingsServer({
    config: { HelpLink: 'javascript:help()', SupportEmail: 'crew@harbour.example' },
  });
  const share = vi.spyOn(Share, 'open').mockRejectedValue(new Error('No sheet'));
  const screen = await server.show(<Settings componentId={SCREEN} />);
  const row = (name: string) => screen.getByRole('button', { name });
  await expect.element(row('About Harbour')).toBeVisible();
  expect(row('Help').query()).toBeNull();
  await server.setConfig({ HelpLink: 'HTTPS://harbour.example/help' });
  await expect.element(row('Help')).toBeVisible();

  await row('Report a problem').click();
  await expect.poll(() => alertQueue.first()?.message).toBe('No sheet');
  expect(share.mock.lastCall?.[0]).toMatchObject({
    email: 'crew@harbour.example',
    message: expect.stringContaining('\n\n\nCurrent User Id: me\n'),
    subject: expect.stringContaining('Problem with Harbour '),
  });
});

test.each([
  ['10.5.0', 'Server Version: 10.5.0'],
  ['77', 'Server Version: 10.5.0 (Build 77)'],
])('with the build %s, "%s" is among the four copied lines', async (BuildNumber, line) => {
  const server = await openSettingsServer({
    config: { BuildNumber, SchemaVersion: '9', SQLDriverName: 'mysql', Version: '10.5.0' },
  });
  const copy = vi.spyOn(Clipboard, 'setString').mockResolvedValue();
  const told = vi.mocked(snackBar.showSnackBar).mockClear().mockResolvedValue();
  const screen = await server.show(<About componentId={SCREEN} />);
  await screen.getByRole('button', { name: 'Copy info' }).click();
  await expect.poll(() => told.mock.calls).toEqual([[{ barType: 'INFO_COPIED', sourceScreen: SCREEN }]]);
  expect(String(copy.mock.lastCall?.[0]).split('\n')).toEqual([
    expect.stringMatching(/^App Version: .+ \(Build .+\)$/),
    line,
    'Database: mysql',
    'Database Schema Version: 9',
  ]);
});

test('files are deleted after a question, and measured again even when that fails half-way', async () => {
  const server = await openSettingsServer();
  const measure = vi.mocked(files.getAllFilesInCachesDirectory).mockResolvedValue({ totalSize: 3.5 * 2 ** 20 });
  vi.mocked(files.deleteFileCache).mockRejectedValue(new Error('in use'));
  const screen = await server.show(<AdvancedSettings />);
  await screen.getByRole('button', { name: 'Delete local files 3 MB' }).click();
  expect(files.deleteFileCache).not.toHaveBeenCalled();

  measure.mockResolvedValue({ totalSize: 1025 });
  alertQueue.first()?.buttons.at(-1)?.onPress?.();
  await expect.element(screen.getByText('1 KB')).toBeVisible();
});
