import { beforeEach, expect, test, vi } from 'vitest';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getLocalFileInfo } from '@/database/queries/file';
import { openTestOperator } from '@/database/testing/test_database';
import { logError } from '@/utils/log';
import { deleteLocalFiles, updateLocalFile, updateLocalFilePath } from './file';

vi.mock('@/utils/file/file_cache');
vi.mock('@/utils/log');

const SERVER = 'https://chat.example.com';
const file = { id: 'f1', name: 'cat.png', extension: 'png', size: 1 };

beforeEach(async () => {
  DatabaseManagerSingleton.serverDatabases = { [SERVER]: await openTestOperator() };
});

test('a downloaded copy is found again, until it is deleted', async () => {
  await updateLocalFile(SERVER, file);
  expect(await updateLocalFilePath(SERVER, 'f1', '/cat.png')).toEqual({});
  expect(await updateLocalFilePath(SERVER, 'unknown', '/dog.png')).toEqual({});
  expect((await getLocalFileInfo(SERVER, 'f1')).file?.localPath).toBe('/cat.png');
  expect(await getLocalFileInfo(SERVER, 'unknown')).toEqual({ file: undefined });
  vi.spyOn(DatabaseManagerSingleton, 'readWaiting').mockResolvedValue([]);
  expect(await deleteLocalFiles(SERVER)).toEqual({});
  expect((await getLocalFileInfo(SERVER, 'f1')).file?.localPath).toBe('');
});

test('a server without a database is an error, not a failure', async () => {
  const error = new Error('elsewhere database not found');
  expect(await getLocalFileInfo('elsewhere', 'f1')).toEqual({ error });
  expect(logError).not.toHaveBeenCalled();
  expect(await updateLocalFile('elsewhere', file)).toEqual({ error });
  expect(await updateLocalFilePath('elsewhere', 'f1', '')).toEqual({ error });
  expect(vi.mocked(logError).mock.calls).toEqual([
    ['Failed updateLocalFile', error],
    ['Failed updateLocalFilePath', error],
  ]);
});
