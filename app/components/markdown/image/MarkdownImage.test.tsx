import { Linking } from 'react-native';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { all, inPost, setUpBlocks } from '@/components/testing/test_blocks';
import { failToLoad, SERVER } from '@/components/testing/test_server';
import * as navigation from '@/navigation/navigation';
import { pictureAddress } from '@/utils/file/picture_address';

vi.mock('@/navigation/navigation', { spy: true });
setUpBlocks();

const imagesMetadata = { '/files/my%20boat?v=1': { width: 800, height: 200 } };
const PICTURE = '![Boat](/files/my%20boat?v=1)';
const sizes = () => Array.from(document.querySelectorAll('img'), ({ width, height }) => [width, height]);

test.each([
  ['a text', PICTURE, [320, 80]],
  ['a cell', `|a|\n|-|\n|${PICTURE}|`, [100, 25]],
])('one in %s has its size before it is loaded, and opens the gallery', async (_, text, size) => {
  const post = await render(inPost(text, { props: { imagesMetadata } }));
  const uri = `${SERVER}/files/my%20boat?v=1`;
  expect([sizes(), document.querySelector('img')?.getAttribute('src')]).toEqual([[size], pictureAddress(uri)]);
  await userEvent.click(post.getByRole('button', { name: 'Boat' }));
  const items = [expect.objectContaining({ uri, name: 'my boat.png', type: 'image', postId: 'p', width: 800 })];
  expect(navigation.showOverlay).toHaveBeenCalledExactlyOnceWith('Gallery', {
    passProps: expect.objectContaining({ items }),
    options: expect.anything(),
  });
  expect(navigation.goToScreen).not.toHaveBeenCalled();
});

test.each([
  ['in a link', `[${PICTURE}](https://example.com)`, {}],
  ['without a location', PICTURE, { location: '' }],
  ['that is a drawing', '![](/a.svg)', {}],
])('one %s is no button', async (_, text, props) => {
  const post = await render(inPost(text, { props: { imagesMetadata, ...props } }));
  expect([sizes().length, post.getByRole('button').query()]).toEqual([1, null]);
});

test('a huge animation is never asked for, and the picture that an edit puts there shows', async () => {
  const gif = { width: 1000, height: 1000, format: 'gif', frame_count: 105 };
  const post = await render(inPost('![](/a.gif)', { props: { imagesMetadata: { '/a.gif': gif } } }));
  expect([sizes(), all('broken-picture').length]).toEqual([[], 1]);
  await post.rerender(inPost(PICTURE, { props: { imagesMetadata } }));
  expect(sizes()).toHaveLength(1);
});

test.each(['file:///cache/x.png', 'relay/https/chat.example.com/api/v4/users/me/image', 'https://a:b/x.png'])(
  '%s is no address on the web, and is never asked for',
  async (source) => {
    await render(inPost(`![](${source})`, { props: { imagesMetadata: { [source]: { width: 80, height: 80 } } } }));
    expect([sizes(), all('broken-picture').length]).toEqual([[], 1]);
  },
);

test('one that isn’t shown leads to its file', async () => {
  const openURL = vi.spyOn(Linking, 'openURL').mockResolvedValue();
  const post = await render(inPost('![Boat](https://example.com/boat.svg)', { props: { imagesMetadata } }));
  await expect.poll(sizes).toHaveLength(1);
  failToLoad();
  await userEvent.click(post.getByRole('link', { name: 'Boat' }));
  await expect.poll(() => openURL.mock.calls).toEqual([['https://example.com/boat.svg']]);
});
