import { close, readShareNote, writeShareNote } from '@platform/media/shared_data';
import { sendShare } from '@/actions/remote/share';
import { logWarning } from '@/utils/log';
import { postText } from './shared_content';
import { getShareExtensionState, type ShareExtensionState, setShareExtensionState } from './state';

const STARTED_AT = 'started_at';

const uploaded = new Map<string, string>();
let firstTry: Promise<number> | undefined;

export const canSend = (state: ShareExtensionState) => toCloseData(state) !== undefined;

/** The page closes once the server has the post. After a failure all stays as it is, for another try. */
export async function send() {
  const share = toCloseData(getShareExtensionState());
  if (!share) return;
  setShareExtensionState({ progress: 0, failure: undefined });
  firstTry ??= noteFirstTry();
  const tries = { startedAt: await firstTry, uploaded };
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

/**
 * When the share was first sent. It is kept over a reload: the pending id is made from it, by which the server knows a
 * post that it already has.
 */
async function noteFirstTry() {
  let time = Date.now();
  try {
    time = Number(await readShareNote(STARTED_AT)) || time;
    await writeShareNote(STARTED_AT, String(time));
  } catch (error) {
    logWarning('Unable to note when a share was first sent', error);
  }
  return time;
}
