const SILENCE_MS = 60_000;
const MOST_LINES = 50;
const MOST_LETTERS = 300;
const recent = new Set<string>();

// Without a listener, a log on a full disk would end the host.
for (const output of [process.stdout, process.stderr]) output.on('error', () => {});

/**
 * Writes to the host's log. The same line comes at most once a minute: a server that is away fails every request.
 * Strangers can cause ever new lines, so these are short, and few in a minute.
 */
export function report(subject: string, error: unknown) {
  const line = `${subject}: ${error instanceof Error ? error.message : error}`.slice(0, MOST_LETTERS);
  if (recent.has(line) || recent.size > MOST_LINES) return;
  recent.add(line);
  setTimeout(() => recent.delete(line), SILENCE_MS).unref();
  console.error(recent.size > MOST_LINES ? 'Too much to report: other lines are left out for a minute' : line);
}
