import { useMarkdownScope } from '@/components/markdown/markdown_scope';
import { useServerUrl } from '@/hooks/server_context';

/**
 * Names a card's control for what is kept of it longer than its row: wherever the message is drawn, but only for the same
 * account. `control` stands for it on its server.
 */
export function useControlKey(control: string): string {
  const serverUrl = useServerUrl();
  const { currentUserId } = useMarkdownScope();
  return `${serverUrl} ${currentUserId} ${control}`;
}
