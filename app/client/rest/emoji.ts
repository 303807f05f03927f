import type { ApiCustomEmoji } from '@/types/emoji';
import { buildQueryString } from '@/utils/url/query_string';
import { type PageOptions, PER_PAGE_DEFAULT } from './constants';
import { getEmojiRoute, getEmojisRoute } from './paths';
import type { Requester } from './request';
import { segment } from './segment';

export const emojiRoutes = (client: Requester) => ({
  getCustomEmoji: (emojiId: string) => client.doFetch<ApiCustomEmoji>(getEmojiRoute(emojiId), { method: 'get' }),

  getCustomEmojiByName: (name: string) =>
    client.doFetch<ApiCustomEmoji>(`${getEmojisRoute()}/name/${segment(name)}`, { method: 'get' }),

  getCustomEmojis: ({ page = 0, perPage = PER_PAGE_DEFAULT, sort = '' }: PageOptions & { sort?: string } = {}) =>
    client.doFetchList<ApiCustomEmoji>(`${getEmojisRoute()}${buildQueryString({ page, per_page: perPage, sort })}`, {
      method: 'get',
    }),

  getSystemEmojiImageUrl: (name: string) => client.getAbsoluteUrl(`/static/emoji/${segment(name)}.png`),

  getCustomEmojiImageUrl: (emojiId: string) => client.getAbsoluteUrl(`${getEmojiRoute(emojiId)}/image`),

  searchCustomEmoji: (term: string, options: { prefix_only?: boolean } = {}) =>
    client.doFetchList<ApiCustomEmoji>(`${getEmojisRoute()}/search`, { method: 'post', body: { term, ...options } }),

  autocompleteCustomEmoji: (name: string) =>
    client.doFetchList<ApiCustomEmoji>(`${getEmojisRoute()}/autocomplete${buildQueryString({ name })}`, {
      method: 'get',
    }),
});
