import type { ApiPostEmbed } from '@/types/post';

const LINK = /https?:\/\/[^\s<>()]+[^\s<>().,;:!?'"]/;
const PICTURE = /\.(?:png|jpe?g|gif|webp|bmp)(?:\?.*)?$/i;

/** What goes under a message: an integration's cards, or its first link. Pages elsewhere aren't fetched. */
export function embedsOf(message: string, props: Record<string, unknown>): ApiPostEmbed[] {
  if (Array.isArray(props.attachments)) return [{ type: 'message_attachment' }];
  const url = LINK.exec(message)?.[0];
  return url ? [{ type: PICTURE.test(url) ? 'image' : 'link', url }] : [];
}
