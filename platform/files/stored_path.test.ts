import { expect, test } from 'vitest';
import { storedNames } from './stored_path';

test.each(['я', 'é', '⛵', '🥐', 'a'])('long names of %s fit on any disk, keep their type and stay apart', (letter) => {
  const long = letter.repeat(260);
  const names = storedNames(`file:///${long}1.pdf/${long}2.pdf`);
  for (const name of names) {
    expect(Buffer.byteLength(name.normalize('NFD'))).toBeLessThanOrEqual(255);
    expect(decodeURIComponent(encodeURIComponent(name))).toMatch(new RegExp(`^${letter}+~\\w+\\.pdf$`, 'u'));
  }
  expect(new Set(names).size).toBe(2);
});
