import { expect, test } from 'vitest';
import { Turns } from './turns';

test('however much one caller asks for, others and requests get their turn', async () => {
  const turns = new Turns();
  const done: string[] = [];
  const work = (caller: string) => turns.next(caller).then(() => done.push(caller));
  const request = new Promise(setImmediate).then(() => done.push('request'));
  await Promise.all([...Array(99).fill('flood'), 'other'].map(work).concat(request));
  expect(done.slice(0, 4).toSorted()).toEqual(['flood', 'flood', 'other', 'request']);
  expect(done).toHaveLength(101);
});
