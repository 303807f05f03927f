import { type SpawnOptions, spawn } from 'node:child_process';
import { setTimeout as sleep } from 'node:timers/promises';
import { onTestFinished } from 'vitest';

/** A busy machine may leave a browser without its turn for long. */
export const PATIENCE_MS = 60_000;

/** A phone-sized window of a browser that Playwright can't drive. It closes when the test ends. */
export interface Driver {
  pointerType: 'mouse' | 'touch';
  goto(address: string): Promise<unknown>;
  /** Runs an expression in the page, and gives the text that it yields or promises. */
  evaluate(expression: string): Promise<string>;
  /** Performs one source of WebDriver's actions. */
  act(source: object): Promise<unknown>;
}

/** Asks again until there is something. A failure counts as nothing: the page may be loading. */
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

/** The program and all that it starts end with the test. */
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
