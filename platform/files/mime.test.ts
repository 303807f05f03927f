import { expect, test } from 'vitest';
import { extensionsOf, lookupType } from './mime';

test.each([
  ['photo.JPG', 'image/jpeg'],
  ['mp3', 'audio/mpeg'],
  ['notes.', undefined],
  // Each is claimed by several types.
  ['film.mp4', 'video/mp4'],
  ['page.xml', 'application/xml'],
  ['sound.wav', 'audio/wav'],
  ['song.m4a', 'audio/mp4'],
])('a file named %s is of the type %s', (name, type) => expect(lookupType(name)).toBe(type));

test('a type has its extensions in order, those of others included', () => {
  expect(extensionsOf('image/jpeg').slice(0, 2)).toEqual(['jpg', 'jpeg']);
  expect(extensionsOf('application/xml')).toContain('xml');
  expect(extensionsOf('unknown/type')).toEqual([]);
});
