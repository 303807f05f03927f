/*
 * Searches the source of the tests for the names of the devices, and fails unless `usual` is the
 * only one not found.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { DEVICES } from './devices';

test('a journey runs on each device', () => {
  const files = readdirSync('tests').filter((file) => file.endsWith('.test.ts'));
  const journeys = files.map((file) => readFileSync(`tests/${file}`, 'utf8')).join();
  const unused = Object.keys(DEVICES).filter((name) => !journeys.includes(`device: '${name}'`));
  expect(unused).toEqual(['usual']);
});
