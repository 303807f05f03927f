/**
 * Commands that were sent and have no answer yet. Their text stays in the draft until then, and people go on typing
 * there. They may also leave the conversation and come back, which gives the draft another text field.
 */
import { Watchers } from '@platform/device/watchers';
import type { DraftPlace } from '@/types/draft';

/** The part of a text from `start` to `end`. */
interface Part {
  text: string;
  start: number;
  end: number;
}

const commands = new Map<string, Part>();
const watchers = new Watchers();

const keyOf = ({ serverUrl, channelId, rootId }: DraftPlace) => `${serverUrl} ${channelId} ${rootId}`;

/** Calls the watcher whenever a command begins or ends. */
export const watchCommands = watchers.watch;

export const isCommandRunning = (draft: DraftPlace): boolean => commands.has(keyOf(draft));

/** Runs the command that is the draft's text. Until `run` has ended, nothing else may be sent from this draft. */
export async function runCommand(draft: DraftPlace, text: string, run: () => Promise<void>): Promise<void> {
  commands.set(keyOf(draft), { text, start: 0, end: text.length });
  watchers.tell();
  try {
    await run();
  } finally {
    commands.delete(keyOf(draft));
    watchers.tell();
  }
}

/** Must hear of each change of the draft's text, or it can't tell the command from what was typed around it. */
export function followCommand(draft: DraftPlace, text: string): void {
  const command = commands.get(keyOf(draft));
  if (command && command.text !== text) commands.set(keyOf(draft), partAfterChange(command, text));
}

/** Returns a function that takes the command, as it stands in the draft now, out of a text. */
export function commandRemover(draft: DraftPlace): (text: string) => string {
  const command = commands.get(keyOf(draft));
  return (text) => {
    const { start, end } = command ? partAfterChange(command, text) : { start: 0, end: 0 };
    return text.slice(0, start) + text.slice(end);
  };
}

/** Finds the part again after one change of its text. What was put in front of it or behind it doesn't belong to it. */
function partAfterChange({ text: before, start, end }: Part, text: string): Part {
  const shorter = Math.min(before.length, text.length);
  let from = 0;
  while (from < shorter && before[from] === text[from]) from++;
  let kept = 0;
  while (kept < shorter - from && before.at(-1 - kept) === text.at(-1 - kept)) kept++;
  // The characters of `before` between `from` and `to` were replaced by those of `text` between `from` and `typedTo`.
  const [to, typedTo] = [before.length - kept, text.length - kept];

  const newStart = to <= start ? start + typedTo - to : from >= start ? start : typedTo;
  const newEnd = from >= end ? end : to < end ? end + typedTo - to : from;
  return { text, start: newStart, end: Math.max(newStart, newEnd) };
}
