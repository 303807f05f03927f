/** The messages that a device was given to send. It remembers them over a restart. */
import { createPost } from '@/actions/remote/send_post';
import { getCurrentUserId } from '@/database/queries/system';
import type { Sent } from './picture';
import { readRows, storeOf } from './stored';

const read = (): Sent[] => JSON.parse(sessionStorage.getItem('outbox') ?? '[]');
const write = (sent: Sent[]) => sessionStorage.setItem('outbox', JSON.stringify(sent));

export async function send(
  url: string,
  message: string,
  { channelId, rootId = '' }: { channelId: string; rootId?: string },
) {
  const [number = 0] = crypto.getRandomValues(new Uint32Array(1));
  const id = `${await getCurrentUserId(storeOf(url))}:${number}`;
  write([...read(), { id, channelId, rootId, message }]);
  return createPost(url, { channel_id: channelId, root_id: rootId, message, pending_post_id: id, props: { sent: id } });
}

/** Forgets the messages of channels that the device has left: what wasn't sent waits there for its return. */
export function keepOutbox(url: string): void {
  storeOf(url).changes.subscribe(({ tables }) => {
    const rows = tables.get('MyChannel')?.rows;
    write(read().filter(({ channelId }) => !rows?.has(channelId) || rows.get(channelId)?.after));
  });
}

/**
 * The messages that the server must have: all but those that are stored as failed, or are drafts again. It needn't tell
 * of those in archived channels.
 */
export async function readSent(url: string): Promise<Sent[]> {
  const failed = await readRows(
    url,
    "select id from Post where id = pending_post_id and coalesce(props ->> 'failed', 0) <> 0",
  );
  const drafts = (await readRows(url, 'select message from Draft')).join('\n');
  const live = await readRows(url, 'select id from Channel where delete_at = 0');
  const isUnsent = ({ id, message }: Sent) => failed.includes(id) || drafts.includes(message);
  return read().filter((sent) => live.includes(sent.channelId) && !isUnsent(sent));
}
