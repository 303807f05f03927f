/** Reads what the server has found behind a post's links. It may contain anything. */
import { readImageMetadata, type Size } from '@/utils/file/images';
import { ensureString, fieldsOf } from '@/utils/values';

export interface Embed {
  type: string;
  /** "" if the embed has no address. */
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

/** Returns the embed to show. All others are ignored. */
export const getFirstEmbed = (metadata: unknown) => embedsOf(metadata)[0];

/** Returns the title, description and images of the website behind the first link. */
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

/** Returns the point whose width and height are nearest to those of `pivot`, or the first of equally near ones. */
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
