import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { keepBuild } from './former_build';

const folder = mkdtempSync(join(tmpdir(), 'builds-'));
afterAll(() => rmSync(folder, { recursive: true }));

test('the build before the present one is kept through restarts, whether the host goes forward or back', () => {
  const start = (version: string) => {
    const build = join(folder, 'build');
    rmSync(build, { recursive: true, force: true });
    mkdirSync(join(build, 'assets'), { recursive: true });
    writeFileSync(join(build, 'assets', version), '');
    writeFileSync(join(build, 'service_worker.js'), version);
    const former = keepBuild(build, join(folder, 'store'));
    return ['one', 'two', 'three'].filter((name) => existsSync(join(former, 'assets', name)));
  };
  expect(['one', 'one', 'two', 'two', 'three', 'two'].map(start)).toEqual([
    [],
    [],
    ['one'],
    ['one'],
    ['two'],
    ['three'],
  ]);
});
