/*
 * Checks how the app stores, serves, logs and limits files, by running its own modules inside a
 * real page. All tests share one hosted app, started before the first and closed after the last,
 * so what one test writes is still there for the next unless it is removed. Each test therefore
 * works under paths of its own. The functions given to `evaluate` run in the page, where `parts`
 * is a global: they see nothing of the test's scope, and values pass in as arguments and out as
 * results.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { HostedApp } from './hosted_app';

let app: HostedApp;

beforeAll(async () => {
  app = await HostedApp.start([]);
});
afterAll(() => app.close());

test('files of any name are found under each form of their path', async () => {
  // Each name strains a path in its own way: a backslash, a parent folder's name, a bare percent
  // sign, characters with a meaning in addresses, and 404 characters where many file systems stop
  // at 255 bytes.
  const names = ['a\\b.txt', '..', '50%.pdf', 'Grüße & 1+1=2?#.txt', `${'long'.repeat(100)}.txt`];
  const found = await app.page.evaluate(async (names) => {
    const { cacheDirectory, ...files } = parts.files;
    const folder = `${cacheDirectory}odd`;
    for (const name of names) await files.write(`${folder}/${name}`, name);
    // Each file holds its own name, so a mix-up of two files shows in the text. It is read by the
    // bare path, by the address with the name escaped, and over `fetch`.
    const results = names.map(async (name) => {
      const plain = `${folder.replace('file://', '')}/${name}`;
      const escaped = `${folder}/${encodeURIComponent(name)}`;
      const served = await fetch(files.addressOf(plain));
      return [await (await files.read(plain)).text(), await (await files.read(escaped)).text(), await served.text()];
    });
    return { texts: await Promise.all(results), sum: (await files.info(folder)).size };
  }, names);
  expect(found.texts).toEqual(names.map((name) => [name, name, name]));
  // Sizes count bytes, not characters: ü and ß take two each in UTF-8, so the sum is 441 for 439
  // characters.
  expect(found.sum).toBe(Buffer.byteLength(names.join('')));
});

test('files are moved and removed, and a folder is emptied but for what is to stay', async () => {
  const seen = await app.page.evaluate(async () => {
    const { cacheDirectory, ...files } = parts.files;
    const path = (name: string) => `${cacheDirectory}moved/${name}`;
    for (const name of ['a/b/kept.txt', 'a/b/gone.txt']) await files.write(path(name), name);
    await files.write(path('a/from.txt'), 'new');
    await files.write(path('to.txt'), 'old text');
    // The target exists already and must be replaced whole: 'new' has 3 bytes and 'old text' 8, so
    // a leftover would show in the text and in the final size.
    await files.move(path('a/from.txt'), path('to.txt'));
    const text = await (await files.read(path('to.txt'))).text();
    await files.empty(path('a'), [path('a/b/kept.txt')]);
    const names = ['a/from.txt', 'a/b/gone.txt', 'a/b/kept.txt'];
    const left = await Promise.all(names.map((name) => files.exists(path(name))));
    await files.remove(path('a'));
    // The second call finds nothing to remove and must not fail, or `evaluate` would reject.
    await files.remove(path('a'));
    const failure = await files.read(path('a/salary.txt')).catch(String);
    return [text, left, failure, await files.info(path('a')), await files.info(path(''))];
  });
  // The error gives the folder alone. The file's name, which may tell something private, must stay
  // out of it.
  const unnamed = 'Error: There is no such file in file:///cache/moved/a';
  expect(seen).toEqual(['new', [false, false, true], unnamed, { exists: false, size: 0 }, { exists: true, size: 3 }]);
});

test('a player gets parts of a file, and a document never gets one', async () => {
  const answers = await app.page.evaluate(async () => {
    const path = `${parts.files.cacheDirectory}page.html`;
    await parts.files.write(path, '0123456789');
    const address = parts.files.addressOf(path);
    const part = async (range: string) => {
      const response = await fetch(address, { headers: { range } });
      return [response.status, response.headers.get('content-range'), await response.text()];
    };
    const frame = Object.assign(document.createElement('iframe'), { src: address });
    document.body.append(frame);
    // Before this event the frame may still hold its empty first document, and the check below
    // would pass without proving anything.
    await new Promise((resolve) => frame.addEventListener('load', resolve));
    return {
      parts: await Promise.all(['bytes=2-4', 'bytes=8-', 'bytes=-3', 'bytes=10-'].map(part)),
      missing: (await fetch(`${address}x`)).status,
      framed: frame.contentDocument?.body.textContent?.includes('0123456789') ?? false,
    };
  });
  // The file has 10 bytes, numbered 0 to 9. An open range runs to byte 9, "-3" means the last
  // three, and a start at 10 lies past the end, hence 416 with the size alone.
  expect(answers).toEqual({
    parts: [
      [206, 'bytes 2-4/10', '234'],
      [206, 'bytes 8-9/10', '89'],
      [206, 'bytes 7-9/10', '789'],
      [416, 'bytes */10', ''],
    ],
    missing: 404,
    framed: false,
  });
});

test('the log fills two files in turn, without what an earlier page left unfinished, and can be deleted', async () => {
  const sizes = await app.page.evaluate(async () => {
    const { deleteLogs, getLogPaths, writeLog } = parts.logFiles;
    const unfinished = `${parts.files.documentDirectory}logs/unfinished`;
    await parts.files.write(unfinished, 'lost');
    const sizes: number[][] = [];
    for (const letter of ['a', 'b', 'c']) {
      writeLog(letter.repeat(7e5));
      // Nothing waits for `writeLog` itself, so the sizes come out right only if `getLogPaths`
      // takes in the lines written before it.
      const files = (await getLogPaths()).map(parts.files.read);
      sizes.push((await Promise.all(files)).map(({ size }) => size));
    }
    writeLog('last');
    const [newer = ''] = await getLogPaths();
    const text = await (await parts.files.read(newer)).text();
    await deleteLogs();
    // Shortens the first run of a repeated character, so 700,000 times "c" becomes one and the
    // text can be compared.
    return [...sizes, text.replace(/(.)\1+/, '$1'), await getLogPaths(), await parts.files.exists(unfinished)];
  });
  // The letters and a line break. The third entry leaves two files of this size, so it took the
  // place of the oldest, and 'last' then joins it in the newer file.
  const full = 7e5 + 1;
  expect(sizes).toEqual([[full], [full, full], [full, full], 'c\nlast\n', [], false]);
});

test('where a page can’t write, as before iOS 26, a worker does, also when its code is lost once', async () => {
  await app.forgetFiles();
  app.line.harm(/write\.worker/, 'refusal');
  const ends = await app.page.evaluate(async () => {
    // Takes away the page's own way to write, for as long as this document lives.
    Reflect.deleteProperty(FileSystemFileHandle.prototype, 'createWritable');
    const path = `${parts.files.cacheDirectory}long.txt`;
    // About 5 MB with a word at each end: the split gives just two words only if both ends arrived
    // and nothing but spaces lies between.
    await parts.files.write(path, `first${' '.repeat(5e6)}last`);
    return (await (await parts.files.read(path)).text()).split(/ +/);
  });
  await app.openParts();
  expect(ends).toEqual(['first', 'last']);
});

test('a full disk is told by name and leaves no part of a file', async () => {
  const devTools = await app.context.newCDPSession(app.page);
  const { usage } = await devTools.send('Storage.getUsageAndQuota', { origin: app.origin });
  // Earlier tests have left files, so the limit is set from the present usage: 10 MB remain, and
  // the 20 MB below can't fit.
  await devTools.send('Storage.overrideQuotaForOrigin', { origin: app.origin, quotaSize: usage + 10e6 });
  const result = await app.page.evaluate(async () => {
    const path = `${parts.files.cacheDirectory}full/large.bin`;
    const failure = await parts.files.write(path, new Blob([new Uint8Array(20e6)])).catch(({ name }) => name);
    return [failure, await parts.files.info(path), await parts.files.info(`${parts.files.cacheDirectory}full`)];
  });
  // The folder made for the file may stay, but its size of 0 shows that no part of the file was
  // left under another name.
  expect(result).toEqual(['QuotaExceededError', { exists: false, size: 0 }, { exists: true, size: 0 }]);
});
