import { Alert, Linking } from 'react-native';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render, renderHook } from 'vitest-browser-react';
import type { PostRow } from '@/components/post/post_row';
import { testPostRow } from '@/components/testing/test_post_row';
import { failToLoad, openTestServer } from '@/components/testing/test_server';
import { newPost } from '@/database/testing/test_database';
import * as navigation from '@/navigation/navigation';
import { pictureAddress } from '@/utils/file/picture_address';
import { Content } from './Content';
import { useAnotherTryWhenOpened } from './missing_pictures';

vi.mock('@/navigation/navigation', { spy: true });

let server: Awaited<ReturnType<typeof openTestServer>>;
beforeEach(async () => {
  server = await openTestServer();
  vi.mocked(navigation.showOverlay).mockResolvedValue();
  vi.spyOn(server.client, 'getRedirectLocation').mockResolvedValue({ location: '' });
});
afterEach(async () => {
  await server.close();
  vi.restoreAllMocks();
  vi.clearAllMocks();
});

/** Draws the content of a post. `metadata` and `props` may be any JSON. */
function content(metadata: object, props: object = {}, values: Partial<PostRow> = {}) {
  const post = newPost(server.database, 'p', JSON.parse(JSON.stringify({ metadata, props })));
  return server.frame(<Content row={testPostRow(post, values)} isReplyPost={false} location="Channel" />);
}

const pictures = () =>
  Array.from(document.querySelectorAll('img'), (img) => [img.getAttribute('src'), img.width, img.height]);
const picture = (uri: string, width: number, height: number) => [pictureAddress(uri), width, height];

const BOAT = 'https://site.example/boat.png?v=1';
const PAGE = 'https://site.example/page';
const VIDEO = 'https://youtu.be/harbour-001';
const SIZE = { width: 640, height: 320 };
const card = (data: unknown = { title: 'Regatta' }, url = PAGE) => ({ type: 'opengraph', url, data });
const attachments = [{ title: 'Weather' }];

test.each([
  ['a card, and no attachments behind it', [card(), { type: 'message_attachment' }], { attachments }, 'Regatta'],
  ['attachments', [{ type: 'message_attachment' }, card()], { attachments }, 'Weather'],
  ['nothing for a kind that it doesn’t know', [{ type: 'youtube', url: VIDEO }, card()], { attachments }, ''],
  ['no card that its author has removed', [card()], { remove_link_preview: 'true' }, ''],
  ['a card whose removal isn’t said in words', [card()], { remove_link_preview: true }, 'Regatta'],
  ['the link as the title of a card without one', [card({ title: 7, images: [null, 3] })], {}, PAGE],
  ['no card without data', [card(null)], {}, ''],
  ['nothing for a picture without an address', [{ type: 'image' }], {}, ''],
  ['nothing for what is no list', 'image', {}, ''],
])('the first embed decides: %s', async (_, embeds, props, text) => {
  const { container } = await render(content({ embeds }, props));
  expect([container.textContent, pictures()]).toEqual([text, []]);
});

test('with previews turned off there is no card, but a video still shows and opens its link', async () => {
  const open = vi.spyOn(Linking, 'openURL').mockResolvedValue();
  const screen = await render(content({ embeds: [card()] }, {}, { showLinkPreviews: false }));
  expect(screen.container.textContent).toBe('');
  await screen.rerender(content({ embeds: [card({}, VIDEO)] }, {}, { showLinkPreviews: false }));
  expect(pictures()).toEqual([picture('https://i.ytimg.com/vi/harbour-001/hqdefault.jpg', 314, 176)]);
  await userEvent.dblClick(screen.getByRole('link'));
  expect(open).toHaveBeenCalledExactlyOnceWith(VIDEO);
});

test('the title of a card opens the link of the post, and no script', async () => {
  const alert = vi.spyOn(Alert, 'alert').mockReturnValue();
  const screen = await render(content({ embeds: [card({ title: 'Regatta', url: PAGE }, 'javascript:alert(1)')] }));
  await userEvent.click(screen.getByRole('link', { name: 'Regatta' }));
  await expect.poll(() => alert).toHaveBeenCalledExactlyOnceWith('Error', 'Unable to open the link.');
});

const HUGE = { url: 'https://site.example/huge.png', width: 4000, height: 4000 };

test.each([
  [
    'the one nearest to its own size',
    [HUGE, { url: 'http://a', secure_url: BOAT, width: 200, height: 100 }],
    {},
    [200, 100],
  ],
  [
    'at the size that the server found',
    [{ url: BOAT, width: 200, height: 100 }],
    { [BOAT]: { width: 90, height: 60 } },
    [90, 60],
  ],
  [
    'without a size, at that of the post’s first picture',
    [{ url: BOAT }],
    { other: { width: 90, height: 60 } },
    [90, 60],
  ],
  ['without any size, as wide as the card', [{ url: BOAT }], {}, [300, 150]],
])('the picture of a card: %s', async (_, pageImages, images, size) => {
  await render(content({ embeds: [card({ images: pageImages })], images }));
  const { width, height } = page.getByRole('button', { name: 'boat.png' }).element().getBoundingClientRect();
  expect([Math.round(width), Math.round(height)]).toEqual(size);
});

test('a card’s picture that can’t be loaded has no room, and is tried again once its list is opened anew', async () => {
  const gone = 'https://site.example/gone.png';
  const post = content({ embeds: [card({ title: 'Regatta', images: [{ url: gone }] })], images: {} });
  const screen = await render(post);
  expect(pictures()).toHaveLength(1);
  failToLoad();
  await expect.poll(pictures).toEqual([]);
  await screen.unmount();
  const inView = await render(post);
  expect(pictures()).toEqual([]);

  await inView.unmount();
  await (await renderHook(useAnotherTryWhenOpened)).unmount();
  await render(post);
  expect(pictures()).toHaveLength(1);
});

const MALFORMED = 'https://a:b/boat.png';

test.each([
  ['a card', card({ images: [{ url: MALFORMED }] }), []],
  ['a link', { type: 'image', url: MALFORMED }, []],
  ['a video', card({}, VIDEO), [expect.stringContaining('hqdefault.jpg')]],
])('%s is drawn without the picture whose address is malformed', async (_, embed, addresses) => {
  const { container } = await render(content({ embeds: [embed], images: { [MALFORMED]: SIZE } }));
  expect(container.offsetHeight).toBeGreaterThan(0);
  expect(pictures().map(([address]) => address)).toEqual(addresses);
});

test('a picture has its size before it is loaded, and opens the gallery', async () => {
  const screen = await render(content({ embeds: [{ type: 'image', url: BOAT }], images: { [BOAT]: SIZE } }));
  expect(pictures()).toEqual([picture(BOAT, 320, 160)]);
  await userEvent.click(screen.getByRole('button'));
  const items = [expect.objectContaining({ ...SIZE, uri: BOAT, name: 'boat.png', mime_type: 'image/png' })];
  const opened = expect.objectContaining({ galleryIdentifier: 'p-ImagePreview-Channel', items });
  expect(navigation.showOverlay).toHaveBeenCalledExactlyOnceWith('Gallery', {
    passProps: opened,
    options: expect.anything(),
  });
  expect(server.client.getRedirectLocation).not.toHaveBeenCalled();
});

test('a short link that can’t be loaded keeps its room, and shows the picture once the server says where it leads', async () => {
  const metadata = { embeds: [{ type: 'image', url: PAGE }], images: { [PAGE]: SIZE } };
  const screen = await render(content(metadata));
  const { offsetHeight } = screen.container;
  await expect.poll(() => server.client.getRedirectLocation).toHaveBeenCalledExactlyOnceWith(PAGE);
  failToLoad();
  await expect.element(screen.getByTestId('broken-picture')).toBeVisible();
  expect(screen.container.offsetHeight).toBe(offsetHeight);
  await screen.rerender(content(metadata, {}, { expandedLink: BOAT }));
  expect(pictures()).toEqual([picture(BOAT, 320, 160)]);
});
