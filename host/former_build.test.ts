import { execFileSync } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { keepBuild } from './former_build';

const folder = mkdtempSync(join(tmpdir(), 'builds-'));
afterAll(() => rmSync(folder, { recursive: true }));

/** Gives the versions whose files the host serves besides those of the present one. */
function start(version: string, { store, canBeKept = true }: { store: string; canBeKept?: boolean }) {
  const build = join(folder, 'build');
  rmSync(build, { recursive: true, force: true });
  mkdirSync(join(build, 'assets'), { recursive: true });
  writeFileSync(join(build, 'assets', version), '');
  writeFileSync(join(build, 'service_worker.js'), version);
  if (!canBeKept) execFileSync('mkfifo', [join(build, 'no_copy')]);
  const former = keepBuild(build, join(folder, store));
  return ['one', 'two', 'three'].filter((name) => existsSync(join(former, 'assets', name)));
}

test('the build before the present one is kept through restarts, whether the host goes forward or back', () => {
  expect(['one', 'one', 'two', 'two', 'three', 'two'].map((version) => start(version, { store: 'a' }))).toEqual([
    [],
    [],
    ['one'],
    ['one'],
    ['two'],
    ['three'],
  ]);
});

test('an update on a full disk leaves the former build in use, and no part of the new one', () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  start('one', { store: 'b' });
  start('two', { store: 'b' });
  expect(start('three', { store: 'b', canBeKept: false })).toEqual(['two']);
  expect(readdirSync(join(folder, 'b')).sort()).toEqual(['former', 'latest']);
  expect(log.mock.calls.join()).toContain('can’t be kept');
});
