import { Image } from 'react-native';
import { beforeEach, expect, test, vi } from 'vitest';
import { openTestStore, serverUrl } from '@/actions/testing/test_store';
import type { DraftModel } from '@/database/models/draft';
import { sortBy } from '@/database/objects/conditions';
import type { ApiFileInfo } from '@/types/file';
import * as actions from './draft';

vi.mock('@/utils/log');

let store: Awaited<ReturnType<typeof openTestStore>>;
beforeEach(async () => {
  store = await openTestStore();
});

const at = { serverUrl, channelId: 'c1', rootId: '' };
const file = (clientId: string, id?: string): ApiFileInfo => ({ clientId, id, name: clientId, extension: '', size: 1 });
/** Root id, text, the files' ids and what else there is. */
const drafts = async () => {
  const rows = await store.database.get<DraftModel>('Draft').query(sortBy('root_id')).fetch();
  return rows.map(({ rootId, message, files = [], metadata }) => {
    const fileIds = files.map(({ id, clientId }) => id ?? clientId).join(' ');
    return [rootId, message, fileIds, ...Object.keys(metadata ?? {})];
  });
};

test.each<[string, () => Promise<unknown>[], string[][]]>([
  ['a blank text begins no draft', () => [actions.updateDraftMessage(at, ' ')], []],
  [
    'a cleared text ends the draft',
    () => [actions.updateDraftMessage(at, 'a'), actions.updateDraftMessage(at, '')],
    [],
  ],
  [
    'a cleared text leaves the files',
    () => [
      actions.updateDraftMessage(at, 'a'),
      actions.addFilesToDraft(at, [file('f1')]),
      actions.updateDraftMessage(at, ''),
    ],
    [['', '', 'f1']],
  ],
  [
    'the last file takes a draft without text along',
    () => [actions.addFilesToDraft(at, [file('f1')]), actions.removeDraftFile(at, 'f1')],
    [],
  ],
  [
    'the priority outlives the text and the last file',
    () => [
      actions.updateDraftPriority(at, { priority: 'urgent' }),
      actions.updateDraftMessage(at, 'a'),
      actions.updateDraftMessage(at, ''),
      actions.addFilesToDraft(at, [file('f1')]),
      actions.removeDraftFile(at, 'f1'),
    ],
    [['', '', '', 'priority']],
  ],
  [
    'a priority begins a draft, which an empty text leaves alone',
    () => [actions.updateDraftPriority(at, { priority: 'urgent' }), actions.updateDraftMessage(at, '')],
    [['', '', '', 'priority']],
  ],
  [
    'a priority that is taken back leaves no empty draft',
    () => [actions.updateDraftPriority(at, { priority: 'urgent' }), actions.updateDraftPriority(at, { priority: '' })],
    [],
  ],
  [
    'a command that has run leaves the priority',
    () => [
      actions.updateDraftPriority(at, { priority: 'urgent' }),
      actions.updateDraftMessage(at, '/away'),
      actions.removeDraftCommand(at, () => ''),
    ],
    [['', '', '', 'priority']],
  ],
  [
    'a thread’s draft goes without the channel’s',
    () => [
      actions.updateDraftMessage(at, 'a'),
      actions.updateDraftMessage({ serverUrl, channelId: 'c1', rootId: 'p1' }, 'b'),
      actions.removeDraft({ serverUrl, channelId: 'c1', rootId: 'p1' }),
    ],
    [['', 'a', '']],
  ],
  [
    'uploads that end together keep each other’s files',
    () => [
      actions.addFilesToDraft(at, [file('f1'), file('f2')]),
      actions.updateDraftFile(at, file('f1', 'id1')),
      actions.updateDraftFile(at, file('f2', 'id2')),
    ],
    [['', '', 'id1 id2']],
  ],
  [
    'a save that overlaps the sending doesn’t bring the text back',
    () => [actions.updateDraftMessage(at, 'sent'), actions.removeDraft({ serverUrl, channelId: 'c1', rootId: '' })],
    [],
  ],
])('%s', async (_name, change, expected) => {
  await Promise.all(change());
  expect(await drafts()).toEqual(expected);
});

test('what isn’t there can’t be changed, and the same text changes nothing', async () => {
  const messageOf = async (result: Promise<{ error?: Error }>) => (await result).error?.message;
  expect(await messageOf(actions.updateDraftFile(at, file('f1')))).toBe('no draft');
  await actions.updateDraftMessage(at, 'a');
  expect(await messageOf(actions.removeDraftFile(at, 'f1'))).toBe('file not found');
  expect(await actions.updateDraftMessage(at, 'a')).toEqual({});
});

test('the images of a text are stored with their sizes', async () => {
  vi.spyOn(Image, 'getSize').mockImplementation(async (url: string) => {
    // The page may load nothing from another site.
    if (url.includes('broken') || url.startsWith('https:')) throw new Error('no image');
    return { width: 3, height: 2 };
  });
  const images = {};
  const text = `![a](https://a.example/x.png?s=1) ![](https://a.example/x.png?s=1) ![b](ftp://b.example/y_(1))
    ![c](/relative.png) ![d](https://a.example/broken.png) [e](https://a.example/link.png)`;
  await actions.parseMarkdownImages(text, images);
  const size = { width: 3, height: 2, frame_count: 1 };
  expect(images).toEqual({
    'https://a.example/x.png?s=1': { ...size, format: 'png', url: 'https://a.example/x.png?s=1' },
    'ftp://b.example/y_(1)': { ...size, url: 'ftp://b.example/y_(1)' },
  });

  const place = { serverUrl, channelId: 'c1', rootId: '', imageMetadata: images };
  await actions.updateDraftMarkdownImageMetadata(place);
  expect(await drafts()).toEqual([]);
  await actions.updateDraftPriority(at, { priority: 'important' });
  const { draft } = await actions.updateDraftMarkdownImageMetadata(place);
  expect(draft?.metadata).toEqual({ priority: { priority: 'important' }, images });
});
