import { Clipboard } from '@platform/media/clipboard';
import { dismissBottomSheet } from '@/navigation/navigation';

/**
 * Copies a text, closes the sheet, and resolves to whether the copying has worked. Call it directly in the press
 * handler: browsers allow the clipboard only shortly after a press.
 */
export async function copyAndClose(text: string, bottomSheetId: string): Promise<boolean> {
  const [copying] = await Promise.allSettled([Clipboard.setString(text)]);
  await dismissBottomSheet(bottomSheetId);
  return copying.status === 'fulfilled';
}
