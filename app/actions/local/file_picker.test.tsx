import { copyIn, read } from '@platform/files/files';
import { nameOf } from '@platform/files/stored_path';
import { alertQueue } from '@platform/react_native/alert';
import { afterEach, expect, test, vi } from 'vitest';
import { getIntlShape } from '@/i18n/messages';
import type { ExtractedFileInfo } from '@/utils/file/file';
import { FilePickerUtil } from './file_picker';

vi.mock('@platform/files/files', { spy: true });
vi.mock('@/utils/log');

afterEach(() => {
  alertQueue.reset();
  vi.restoreAllMocks();
});

/** Simulates the browser's file chooser, in which the user picks these files, or cancels when there are none. */
function openPicker(files: File[], { isPressed = true } = {}) {
  const press = { isActive: isPressed, hasBeenActive: true };
  vi.spyOn(navigator, 'userActivation', 'get').mockReturnValue(press);
  const asked: unknown[] = [];
  vi.spyOn(HTMLInputElement.prototype, 'click').mockImplementation(function (this: HTMLInputElement) {
    asked.push([this.accept, this.getAttribute('capture'), this.multiple]);
    const picked = new DataTransfer();
    for (const file of files) picked.items.add(file);
    this.files = picked.files;
    this.dispatchEvent(new Event(files.length ? 'change' : 'cancel'));
  });
  const receive = vi.fn<(files: ExtractedFileInfo[]) => void>();
  return {
    picker: new FilePickerUtil(getIntlShape('en'), receive, { serverUrl: 'https://harbour.example' }),
    asked,
    receive,
    press,
  };
}

test('picked files arrive together and in order, each with its own name and a copy', async () => {
  const { picker, receive } = openPicker([
    new File(['x'.repeat(1e6)], '50%25 off.pdf'),
    new File(['hi'], 'o\u0308ğle', { type: 'image/png' }),
  ]);
  expect(await picker.attachFileFromFiles({ allowMultiSelection: true })).toEqual({});
  expect(receive.mock.calls).toMatchObject([
    [
      [
        { name: '50%25 off.pdf', size: 1e6, mime_type: 'application/pdf' },
        { name: 'öğle', size: 2, mime_type: 'image/png' },
      ],
    ],
  ]);
  const [first = '', second = ''] = receive.mock.lastCall?.[0].map(({ localPath }) => localPath) ?? [];
  expect([nameOf(first), await (await read(second)).text()]).toEqual(['50%25 off.pdf', 'hi']);
});

test.each([
  [new DOMException('', 'QuotaExceededError'), /space left on this device/],
  [new DOMException('', 'NotReadableError'), /Please try again/],
])('a file that can’t be copied is told of, and the others arrive: %s', async (failure, reason) => {
  vi.mocked(copyIn).mockRejectedValueOnce(failure);
  const { picker, receive } = openPicker([new File(['a'], 'film.mp4'), new File(['b'], 'note.txt')]);
  await picker.attachFileFromFiles({ allowMultiSelection: true });
  expect(alertQueue.first()).toMatchObject({ title: 'Attachment failure', message: expect.stringMatching(reason) });
  expect(receive.mock.lastCall).toMatchObject([[{ name: 'note.txt' }]]);
});

test.each<[string, (picker: FilePickerUtil) => Promise<unknown>, unknown[]]>([
  ['a photo', (picker) => picker.attachFileFromCamera(), ['image/*', 'environment', false]],
  ['a video', (picker) => picker.attachFileFromCamera({ mediaType: 'video' }), ['video/*', 'environment', false]],
  ['one of the library', (picker) => picker.attachFileFromPhotoGallery(), ['image/*,video/*', null, false]],
  [
    'several of it',
    (picker) => picker.attachFileFromPhotoGallery({ selectionLimit: 7 }),
    ['image/*,video/*', null, true],
  ],
  ['a picture among the files', (picker) => picker.attachFileFromFiles({ type: 'image/*' }), ['image/*', null, false]],
])('the browser is asked for %s; cancelling leaves nothing behind', async (_what, attach, choice) => {
  const { picker, asked, receive } = openPicker([]);
  expect(await attach(picker)).toEqual({ error: 'cancelled' });
  expect([asked, receive.mock.calls, document.querySelector('input')]).toEqual([[choice], [], null]);
});

test('a camera that is blocked for the app stays closed', async () => {
  const { picker, asked } = openPicker([]);
  const status = await navigator.permissions.query({ name: 'camera' });
  vi.spyOn(status, 'state', 'get').mockReturnValue('denied');
  vi.spyOn(navigator.permissions, 'query').mockResolvedValue(status);
  await picker.attachFileFromCamera();
  expect([alertQueue.first()?.title, asked]).toEqual(['Tavelune would like to access your camera', []]);
});

test('when the press is too long ago for the browser, another one is asked for', async () => {
  const { picker, receive, press } = openPicker([new File(['a'], 'a.jpg')], { isPressed: false });
  const attaching = picker.attachFileFromCamera();
  const alert = await vi.waitUntil(() => alertQueue.first(), 10_000);
  press.isActive = true;
  if (alert.buttons[1]) alertQueue.answer(alert, alert.buttons[1]);
  await attaching;
  expect(receive).toHaveBeenCalledOnce();
});
