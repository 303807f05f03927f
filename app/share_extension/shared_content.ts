import type { SharedItem } from '@platform/media/shared_data';
import { extractStartLink, isValidUrl } from '@/utils/url';

/** A web link at the very start of the text is taken out of it, and gets a preview. */
export function splitSharedItems(items: readonly SharedItem[]) {
  const text = items.find(({ isString }) => isString)?.value;
  const link = extractStartLink(text ?? '');
  const linkPreviewUrl = isValidUrl(link) ? link : undefined;
  return {
    files: items.filter(({ isString }) => !isString),
    linkPreviewUrl,
    message: linkPreviewUrl ? text?.replace(linkPreviewUrl, '') : text,
  };
}

/** The link returns at the end. */
export const postText = ({ message, linkPreviewUrl }: { message?: string; linkPreviewUrl?: string }) =>
  [message, linkPreviewUrl].filter(Boolean).join('\n\n');
