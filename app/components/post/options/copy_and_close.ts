import { Clipboard } from '@platform/media/clipboard';
import { dismissBottomSheet } from '@/navigation/navigation';

/** Call it within the press: later a browser refuses its clipboard. Tells, once the sheet is gone, whether it worked. */
export async function copyAndClose(text: string, bottomSheetId: string): Promise<boolean> {
  const [copying] = await Promise.allSettled([Clipboard.setString(text)]);
  await dismissBottomSheet(bottomSheetId);
  return copying.status === 'fulfilled';
}
