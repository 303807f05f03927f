import type { SharedItem } from '@platform/media/shared_data';
import { extractStartLink, isValidUrl } from '@/utils/url/url';

/** Separates files and text. A web link at the very start of the text is taken out of it and gets a preview. */
export function splitSharedItems(items: readonly SharedItem[]) {
  const text = items.find(({ isString }) => isString)?.value;
  const linkPreviewUrl = findStartLink(text ?? '');
  return {
    files: items.filter(({ isString }) => !isString),
    linkPreviewUrl,
    message: linkPreviewUrl ? text?.replace(linkPreviewUrl, '') : text,
  };
}

/**
 * The link at the start of the text, if it is a whole word. `extractStartLink` stops at letters such as the "ö" in
 * "…/Köln", and half a link must not be taken out.
 */
function findStartLink(text: string) {
  const link = extractStartLink(text);
  const [rest = ''] = text.slice(text.indexOf(link) + link.length).split(/\s/, 1);
  return isValidUrl(link) && /^\p{Terminal_Punctuation}*$/u.test(rest) ? link : undefined;
}

/** The text of the post: the message, then the link that was taken out of it. */
export const postText = ({ message, linkPreviewUrl }: { message?: string; linkPreviewUrl?: string }) =>
  [message, linkPreviewUrl].filter(Boolean).join('\n\n');
