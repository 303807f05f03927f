/*
 * Checks which links get parameters and which value wins, calling the hook as a plain function.
 */
import { expect, test } from 'vitest';
import { BuildConfig } from '@/constants/build_config';
import { useExternalLink } from './use_external_link';

const { hostname } = new URL(BuildConfig.WebsiteURL);
const reader = { userId: 'ann', telemetryId: '' };

test('a link to the maker’s website tells who opens it, and keeps its own parameters', () => {
  // `utm_source` keeps its first place because overriding a key doesn't move it; the space in
  // `page` becomes a plus.
  const [link] = useExternalLink(reader, `https://docs.${hostname}/a?utm_source=own#top`, { page: 'a b' });
  expect(link).toBe(
    `https://docs.${hostname}/a?utm_source=own&utm_medium=in-product&utm_content=&uid=ann&sid=&page=a+b#top`,
  );
});

test.each([
  `https://other.example/?from=${hostname}`,
  `https://${hostname}.other.example`,
  `https://not${hostname}`,
  '',
])('the foreign link "%s" stays as it is', (link) => expect(useExternalLink(reader, link)).toEqual([link, {}]));
