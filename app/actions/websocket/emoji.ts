import { attemptLocally } from '@/actions/attempt';
import type { ApiCustomEmoji } from '@/types/emoji';
import type { WebsocketEventMessage } from '@/types/websocket';
import { safeParseJSON } from '@/utils/values';

export async function handleAddCustomEmoji(serverUrl: string, { data }: WebsocketEventMessage): Promise<void> {
  const emoji = safeParseJSON(data.emoji);
  if (!isCustomEmoji(emoji)) return;
  await attemptLocally('Failed handleAddCustomEmoji', serverUrl, async ({ operator }) => {
    await operator.handleCustomEmojis({ emojis: [emoji], prepareRecordsOnly: false });
    return {};
  });
}

const isCustomEmoji = (value: unknown): value is ApiCustomEmoji =>
  typeof value === 'object' && value !== null && 'id' in value && 'name' in value;
