/** Reads what the server has found behind a post's links. It may hold anything. */
import { readImageMetadata, type Size } from '@/utils/file/images';
import { ensureString, fieldsOf } from '@/utils/values';

export interface Embed {
  type: string;
  /** "" when it has none. */
  url: string;
  data: unknown;
}

interface OpenGraphData {
  siteName: string;
  title: string;
  url: string;
  description: string;
  images: OpenGraphImage[];
}

export interface OpenGraphImage extends Size {
  address: string;
}

/** Only the first one is shown. */
export const getFirstEmbed = (metadata: unknown) => embedsOf(metadata)[0];

/** What the page behind the first link says of itself. */
export function selectOpenGraphData(metadata: unknown): OpenGraphData | undefined {
  const embeds = embedsOf(metadata);
  const found = embeds.find(({ type, url, data }) => type === 'opengraph' && url === embeds[0]?.url && isPresent(data));
  if (!found) return undefined;
  const { site_name, title, url, description, images } = fieldsOf(found.data);
  return {
    siteName: ensureString(site_name),
    title: ensureString(title),
    url: ensureString(url),
    description: ensureString(description),
    images: listOf(images).flatMap(readImage),
  };
}

/** The record whose width and height lie nearest to the pivot's; of equally near ones the first. */
export function getNearestPoint<Point extends Size>(pivot: Size, points: readonly Point[]): Point | undefined {
  const distance = ({ width, height }: Size) => Math.hypot(width - pivot.width, height - pivot.height);
  return points.toSorted((one, other) => distance(one) - distance(other))[0];
}

const embedsOf = (metadata: unknown) =>
  listOf(fieldsOf(metadata).embeds).map((embed): Embed => {
    const { type, url, data } = fieldsOf(embed);
    return { type: ensureString(type), url: ensureString(url), data };
  });

function readImage(entry: unknown): OpenGraphImage[] {
  const { secure_url, url } = fieldsOf(entry);
  const size = readImageMetadata(entry);
  return size
    ? [{ address: ensureString(secure_url) || ensureString(url), width: size.width, height: size.height }]
    : [];
}

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

const isPresent = (data: unknown) => typeof data === 'object' && data !== null;
