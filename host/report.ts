const SILENCE_MS = 60_000;
const recent = new Set<string>();

/** Writes to the host's log. The same line comes at most once a minute: a server that is away fails every request. */
export function report(subject: string, error: unknown) {
  const line = `${subject}: ${error instanceof Error ? error.message : error}`;
  if (recent.has(line)) return;
  recent.add(line);
  setTimeout(() => recent.delete(line), SILENCE_MS).unref();
  console.error(line);
}
