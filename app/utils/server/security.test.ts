/*
 * Checks that ASCII, Latin-1, empty and other texts become the expected URL-safe names.
 */
import { expect, test } from 'vitest';
import { urlSafeBase64Encode } from './security';

test.each([
  ['https://a.example', 'aHR0cHM6Ly9hLmV4YW1wbGU='],
  ['ûÿ?', '-_8_'],
  ['', ''],
  ['日', '5pel'],
])('"%s" names files "%s"', (text, name) => expect(urlSafeBase64Encode(text)).toBe(name));
