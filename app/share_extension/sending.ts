import { close, readShareNote, writeShareNote } from '@platform/media/shared_data';
import { type ShareExtensionCloseData, sendShare } from '@/actions/remote/share';
import { logWarning } from '@/utils/log';
import { ensureNumber, isRecord, safeParseJSON } from '@/utils/values';
import { postText } from './shared_content';
import { getShareExtensionState, type ShareExtensionState, setShareExtensionState } from './state';

const STARTED_AT = 'started_at';

const uploaded = new Map<string, string>();

export const canSend = (state: ShareExtensionState) => toCloseData(state) !== undefined;

/** The page closes once the server has the post. After a failure all stays as it is, for another try. */
export async function send() {
  const share = toCloseData(getShareExtensionState());
  if (!share) return;
  setShareExtensionState({ progress: 0, failure: undefined });
  const tries = { startedAt: await noteFirstTry(share), uploaded };
  const { error } = await sendShare(share, tries, (progress) => setShareExtensionState({ progress }));
  if (error) setShareExtensionState({ progress: undefined, failure: error });
  else await close();
}

/** Undefined while the share can't be sent or is being sent. */
function toCloseData(state: ShareExtensionState) {
  const { serverUrl, channelId, userId, files, globalError, progress } = state;
  const message = postText(state);
  const isEmpty = !message.trim() && !files.length;
  if (!serverUrl || !channelId || !userId || isEmpty || globalError || progress !== undefined) return undefined;
  return { serverUrl, channelId, files, message, userId };
}

let firstTries: Record<string, number> = {};

/**
 * When the share was first sent to this channel with this text and these files. The pending id is made from it, by which
 * the server knows a post that it already has: another channel or text needs another one. It is kept over a reload.
 */
async function noteFirstTry({ serverUrl, channelId, message, files }: ShareExtensionCloseData): Promise<number> {
  const content = JSON.stringify([serverUrl, channelId, message, files.map(({ value }) => value)]);
  const warn = (error: unknown) => logWarning('Unable to note when a share was first sent', error);
  const noted = readTimes(await readShareNote(STARTED_AT).catch(warn));
  const times = { ...noted, ...firstTries };
  const time = times[content] ?? Math.max(Date.now(), ...Object.values(times).map((taken) => taken + 1));
  firstTries = { ...times, [content]: time };
  await writeShareNote(STARTED_AT, JSON.stringify(firstTries)).catch(warn);
  return time;
}

function readTimes(note: unknown): Record<string, number> {
  const times = safeParseJSON(note);
  return isRecord(times)
    ? Object.fromEntries(Object.entries(times).map(([key, time]) => [key, ensureNumber(time)]))
    : {};
}
