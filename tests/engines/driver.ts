import { type SpawnOptions, spawn } from 'node:child_process';
import { setTimeout as sleep } from 'node:timers/promises';
import { onTestFinished } from 'vitest';

/** How long to wait for a browser, which on a busy machine may not get its turn. */
export const PATIENCE_MS = 60_000;

/** A phone-sized window of a browser that Playwright can't drive. It closes when the test ends. */
export interface Driver {
  pointerType: 'mouse' | 'touch';
  goto(address: string): Promise<unknown>;
  /** Runs an expression in the page, and gives the text that it yields or promises. */
  evaluate(expression: string): Promise<string>;
  /** Performs the actions of one input source, as WebDriver names them. */
  act(source: object): Promise<unknown>;
}

/** Calls `find` again until it gives something. A failure counts as nothing, since the page may be loading. */
export async function until<Found>(what: string, find: () => Promise<Found | false | null | undefined>) {
  let cause: unknown;
  for (const end = Date.now() + PATIENCE_MS; Date.now() < end; await sleep(100)) {
    try {
      const found = await find();
      if (found) return found;
    } catch (error) {
      cause = error;
    }
  }
  throw new Error(`Waited in vain for ${what}`, { cause });
}

/** Starts a program. It ends with the test, and so does all that it starts. */
export function startProgram(name: string, args: string[], options: SpawnOptions = {}) {
  const program = spawn(name, args, { stdio: 'ignore', ...options, detached: true });
  const ended = new Promise((resolve) => program.once('exit', resolve).once('error', resolve));
  const signal = (kind: NodeJS.Signals) => {
    try {
      if (program.pid) process.kill(-program.pid, kind);
    } catch {
      // All of them have ended.
    }
  };
  onTestFinished(async () => {
    signal('SIGTERM');
    await Promise.race([ended, sleep(5000)]);
    signal('SIGKILL');
  });
  return program;
}
