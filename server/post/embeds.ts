/*
 * Works out a post's metadata from its message and props. `embedsOf` chooses at most one embed;
 * then the addresses of pictures are gathered from that embed, the message and the attachments,
 * and those with a known size are kept.
 */
import { recordsOf } from '@server/http/fields';
import { pictureAt, previewAt } from '@server/site/site';
import type { Store } from '@server/store';
import type { ApiPostEmbed, ApiPostMetadata } from '@/types/post';

/**
 * The last character can't be punctuation: "See SITE/site/regatta." gives the address without its
 * full stop.
 */
const LINK = /https?:\/\/[^\s<>()]+[^\s<>()\p{Terminal_Punctuation}\p{Quotation_Mark}]/u;
const PICTURE = /\.(?:png|jpe?g|gif|webp|bmp)(?:\?.*)?$/i;
/**
 * The group holds only the address; a size such as " =20x" after it is matched but left out.
 */
const MARKDOWN_PICTURE = /!\[[^\][]*\]\(([^\s()]+)[^()]*\)/g;
const CODE = /```.*?```|`[^`]*`/gs;

type Props = Record<string, unknown>;

/** The embeds below a message, and the sizes of its pictures. Only addresses on the server's own site are known. */
export function embedsAndImagesOf(store: Store, message: string, props: Props): ApiPostMetadata {
  const embeds = embedsOf(store, message, props);
  const addresses = [...embeds.flatMap(picturesOfEmbed(store)), ...picturesIn(message), ...picturesOfCards(props)];
  // An address found twice, say as embed and in the text, ends up as one key.
  const sizes = addresses.map((url) => [url, pictureAt(store, url)]).filter(([, size]) => size);
  return { embeds, images: sizes.length ? Object.fromEntries(sizes) : undefined };
}

/** An embed for an integration's attachments, or for the first link outside of code and pictures. */
function embedsOf(store: Store, message: string, props: Props): ApiPostEmbed[] {
  // Attachments win over links: the message isn't searched for one then, though its pictures still
  // get sizes.
  if (Array.isArray(props.attachments)) return [{ type: 'message_attachment' }];
  // A space replaces what is cut out, so that the text on both sides can't join into one address.
  const url = LINK.exec(message.replace(CODE, ' ').replace(MARKDOWN_PICTURE, ' '))?.[0];
  if (!url || Array.isArray(props.app_bindings)) return [];
  const data = previewAt(store, url);
  if (data) return [{ type: 'opengraph', url, data }];
  return [{ type: PICTURE.test(url) || pictureAt(store, url) ? 'image' : 'link', url }];
}

const picturesOfEmbed =
  (store: Store) =>
  ({ url = '' }: ApiPostEmbed) => [url, ...(previewAt(store, url)?.images ?? []).flatMap((image) => image.url ?? [])];

const picturesIn = (text: unknown) =>
  typeof text === 'string' ? Array.from(text.matchAll(MARKDOWN_PICTURE), ([, url = '']) => url) : [];

const picturesOfCards = ({ attachments }: Props) =>
  recordsOf(attachments).flatMap(({ image_url, pretext, text, fields }) => [
    ...(typeof image_url === 'string' ? [image_url] : []),
    ...[pretext, text, ...recordsOf(fields).map(({ value }) => value)].flatMap(picturesIn),
  ]);
