import { platformText } from '@platform/text/texts';
import { withFreshPress } from './fresh_press';

export const Clipboard = {
  /**
   * Fails when nothing was copied. For a text that must be fetched first, hand over its promise, so that this is still
   * called within the press.
   */
  setString: (text: string | Promise<string>) =>
    withFreshPress(platformText('platform.confirm.copy'), 'platform.confirm.copy.button', () => write(text)),
};

async function write(text: string | Promise<string>) {
  if (typeof text === 'string') return navigator.clipboard.writeText(text);
  const content = text.then((fetched) => new Blob([fetched], { type: 'text/plain' }));
  await Promise.all([content, navigator.clipboard.write([new ClipboardItem({ 'text/plain': content })])]);
}
