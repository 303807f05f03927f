import { isCopyForbidden } from '@platform/device/managed_config';
import { Clipboard } from '@platform/media/clipboard';
import { isCancelled } from '@platform/media/fresh_press';
import { Share } from '@platform/media/share';
import { SNACK_BAR_TYPE } from '@/constants/snack_bar';
import { logDebug } from '@/utils/log';
import { dismissBottomSheet } from './navigation';
import { showSnackBar } from './snack_bar';

const { CODE_COPIED, COPY_FAILED, INFO_COPIED, LINK_COPIED, LINK_COPY_FAILED, MESSAGE_COPIED, TEXT_COPIED } =
  SNACK_BAR_TYPE;

/** What a refusal is called, by what a success is called. */
const FAILURES = {
  [CODE_COPIED]: COPY_FAILED,
  [INFO_COPIED]: COPY_FAILED,
  [LINK_COPIED]: LINK_COPY_FAILED,
  [MESSAGE_COPIED]: COPY_FAILED,
  [TEXT_COPIED]: COPY_FAILED,
};

interface Options {
  /** What the message says when it has worked. */
  barType: keyof typeof FAILURES;
  /** The screen that the message belongs to. */
  sourceScreen?: string;
  /** The sheet with the press. It is closed. */
  sheet?: string;
  /** Leaves out the message when it has worked. That it hasn't is always told. */
  isQuiet?: boolean;
}

/**
 * Copies a text, tells what became of it, and resolves to whether it was copied. Call it directly in the press handler:
 * browsers allow the clipboard only shortly after a press. Where the company forbids copying, only what the app tells of
 * itself is copied. Ask `useIsCopyProtected` to hide what offers a copy.
 */
export async function copyText(text: string | Promise<string>, options: Options): Promise<boolean> {
  const { barType, sourceScreen, sheet, isQuiet = false } = options;
  const isAllowed = barType === INFO_COPIED || !isCopyForbidden();
  const [copying] = await Promise.allSettled([
    isAllowed ? Clipboard.setString(text) : Promise.reject(new Error('The company forbids copying')),
    sheet && dismissBottomSheet(sheet),
  ]);
  if (copying.status === 'fulfilled') {
    if (!isQuiet) void showSnackBar({ barType, sourceScreen });
    return true;
  }
  logDebug('Nothing was copied', copying.reason);
  if (!isCancelled(copying.reason)) void showSnackBar({ barType: FAILURES[barType], sourceScreen });
  return false;
}

/**
 * Opens the share sheet for a link, also directly in the press handler. Where there is none the link is copied, and the
 * browser may refuse that too.
 */
export async function shareLink(link: { title: string; message?: string; url: string }, sheet?: string) {
  const [sharing] = await Promise.allSettled([Share.open(link), sheet && dismissBottomSheet(sheet)]);
  if (sharing.status === 'fulfilled' || isCancelled(sharing.reason)) return;
  logDebug('Nothing was shared', sharing.reason);
  void showSnackBar({ barType: LINK_COPY_FAILED });
}
