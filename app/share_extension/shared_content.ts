import type { SharedItem } from '@platform/media/shared_data';
import { extractStartLink, isValidUrl } from '@/utils/url/url';

/** A web link at the very start of the text is taken out of it, and gets a preview. */
export function splitSharedItems(items: readonly SharedItem[]) {
  const text = items.find(({ isString }) => isString)?.value;
  const linkPreviewUrl = findStartLink(text ?? '');
  return {
    files: items.filter(({ isString }) => !isString),
    linkPreviewUrl,
    message: linkPreviewUrl ? text?.replace(linkPreviewUrl, '') : text,
  };
}

/** None unless it is the whole first word, a closing sign aside: cut at its "ö", "…/Köln" would be posted in halves. */
function findStartLink(text: string) {
  const link = extractStartLink(text);
  const [rest = ''] = text.slice(text.indexOf(link) + link.length).split(/\s/, 1);
  return isValidUrl(link) && /^[.,:;!?]*$/.test(rest) ? link : undefined;
}

/** The link returns at the end. */
export const postText = ({ message, linkPreviewUrl }: { message?: string; linkPreviewUrl?: string }) =>
  [message, linkPreviewUrl].filter(Boolean).join('\n\n');
