import dns from 'node:dns';
import { expect, test, vi } from 'vitest';
import { Access } from './access';

test('all who wait for a name share one look-up, and whoever comes after its failure asks anew', async () => {
  const found = { address: '192.0.2.7', family: 4 };
  const asked = vi.spyOn(dns.promises, 'lookup').mockRejectedValueOnce(new Error('no answer'));
  asked.mockResolvedValue([found] as never);
  const access = new Access({ servers: ['http://chat.test'], anyPublic: false });
  const lookUp = () =>
    new Promise((resolve) => {
      access.check(new URL('http://chat.test'))('chat.test', { all: true }, (error, addresses) =>
        resolve(error?.message ?? addresses),
      );
    });

  expect(await Promise.all([lookUp(), lookUp(), lookUp()])).toEqual(Array(3).fill('no answer'));
  expect(await lookUp()).toEqual([found]);
  expect(asked).toHaveBeenCalledTimes(2);
});
