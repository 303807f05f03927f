import { Navigation } from '@platform/navigation/navigation';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { removePost } from '@/actions/local/post';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { SERVER } from '@/components/testing/test_server';
import { Screens } from '@/constants';
import type { FileModel } from '@/database/models/file';
import { prepareAsDeleted } from '@/database/operator/post_deletion';
import { newPost, newRecord, save } from '@/database/testing/test_database';
import { apiUser } from '@/database/testing/test_records';
import { dismissModal, showModal } from '@/navigation/navigation';
import { EditPost } from './EditPost';

const { getServer, show } = openTestPostScreens({ EditPost });
const field = page.getByRole('textbox');
const failure = page.getByText('There was a problem editing this message. Please try again.');
const closes = () => expect.poll(() => Navigation.openIds()).toEqual([Screens.HOME]);

async function open({ canDelete = true, hasFile = false } = {}) {
  const { client, database } = getServer();
  const post = newPost(database, 'p1', { message: 'shown', messageSource: 'Ahoy', userId: 'me' });
  await save(database, post, ...(hasFile ? [newRecord<FileModel>(database, 'File', { id: 'f1', postId: 'p1' })] : []));
  const patchPost = vi
    .spyOn(client, 'patchPost')
    .mockImplementation(async ({ message = '' }) => ({ ...(await post.toApi()), message, update_at: 2 }));
  await show();
  const showScreen = () =>
    showModal(Screens.EDIT_POST, 'Editing Message', {
      passProps: { postId: post.id, canDelete, closeButtonId: 'close' },
    });
  await showScreen();
  return { post, patchPost, showScreen };
}

test('one types on behind the text, and can save what differs and isn’t too long', async () => {
  await getServer().setConfig({ MaxPostSize: '5' });
  const { post } = await open();
  await expect.element(field).toHaveFocus();
  await expect.element(button('Save')).toBeDisabled();
  await userEvent.keyboard('!?');
  await expect.element(page.getByText('6 / 5')).toBeVisible();
  await expect.element(button('Save')).toBeDisabled();
  await userEvent.keyboard('{Backspace}  ');
  await button('Save').click();
  await closes();
  expect(post.message).toBe('Ahoy!  ');
});

test('a post that isn’t stored is fetched', async () => {
  const { post } = await open();
  const told = { ...(await post.toApi()), id: 'p2', message_source: 'Elsewhere' };
  vi.spyOn(getServer().client, 'getPost').mockResolvedValue(told);
  await dismissModal({ componentId: Screens.EDIT_POST });
  await showModal(Screens.EDIT_POST, 'Editing Message', {
    passProps: { postId: 'p2', canDelete: true, closeButtonId: 'close' },
  });
  await expect.element(field).toHaveValue('Elsewhere');
});

test('the text stays, and can be sent again, when the server refuses', async () => {
  const { patchPost } = await open();
  await field.fill('A long thought');
  const element = field.element();
  if (element instanceof HTMLTextAreaElement) element.setSelectionRange(6, 6); // as when one drags the caret
  patchPost.mockRejectedValue(new Error('The time is over'));
  await button('Save').click();
  await expect.element(failure).toBeVisible();
  await expect.element(page.getByText('The time is over')).toBeVisible();
  await expect.element(button('Save')).toBeEnabled();
  await expect.element(field).toHaveValue('A long thought');
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('.');
  await expect.element(failure).not.toBeInTheDocument();
  await expect.element(field).toHaveValue('A long. thought');
});

test('who goes on writing after a failure sees the line with the caret when there is less room', async () => {
  onTestFinished(() => page.viewport(390, 844));
  const { patchPost } = await open();
  await field.fill('A long thought\n'.repeat(60));
  patchPost.mockRejectedValue(new Error('The time is over'));
  await button('Save').click();
  await expect.element(failure).toBeVisible();
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('.');
  await expect.element(failure).not.toBeInTheDocument();
  const { clientHeight } = field.element();
  await page.viewport(390, 500);
  await expect.poll(() => field.element().clientHeight).toBeLessThan(clientHeight);
  const hidden = ({ scrollHeight, scrollTop, clientHeight }: Element) => scrollHeight - scrollTop - clientHeight;
  await expect.poll(() => hidden(field.element())).toBeLessThan(1);
});

test.each(['an event', 'the server', 'the store'])(
  '%s tells that the post was deleted; the text stays',
  async (who) => {
    const { post, patchPost } = await open();
    await field.fill('A long thought');
    if (who === 'the server') {
      const missing = Object.assign(new Error('Not found'), { status_code: 404 });
      vi.spyOn(getServer().client, 'getPost').mockRejectedValue(missing);
      patchPost.mockRejectedValue(missing);
    }
    if (who === 'the store') await removePost(SERVER, post);
    if (who === 'an event') await save(post.database, prepareAsDeleted(post));
    else await button('Save').click();
    await expect.element(page.getByText('Original Message Deleted')).toBeVisible();
    await field.fill('A longer thought');
    await expect.element(button('Save')).toBeDisabled();
    await expect.element(field).toHaveValue('A longer thought');
  },
);

test('an emptied post is deleted once that is confirmed; else its text comes back', async () => {
  const deletePost = vi.spyOn(getServer().client, 'deletePost').mockResolvedValue({ status: 'OK' });
  await open();
  for (const answer of ['Cancel', 'Delete']) {
    await expect.element(field).toHaveValue('Ahoy');
    await field.fill('');
    await button('Save').click();
    await button(answer).click();
  }
  await closes();
  expect(deletePost.mock.calls).toEqual([['p1']]);
});

test.each([
  ['', { hasFile: true }],
  ['', { canDelete: false }],
  [' ', {}],
])('"%s" is an edit with %o', async (message, options) => {
  const { patchPost } = await open(options);
  await field.fill(message);
  await button('Save').click();
  await expect.poll(() => patchPost.mock.calls).toEqual([[{ id: 'p1', message }]]);
});

test('a slow answer doesn’t close the next edit', async () => {
  const { post, patchPost, showScreen } = await open();
  const edited = { ...(await post.toApi()), message: 'first', update_at: 2 };
  let answer = () => {};
  patchPost.mockReturnValue(
    new Promise((resolve) => {
      answer = () => resolve(edited);
    }),
  );
  await field.fill('first');
  await button('Save').click();
  await dismissModal();
  await expect.element(page.getByTestId('edit_post.screen')).not.toBeInTheDocument();
  await showScreen();
  await field.fill('second');
  answer();
  await expect.poll(() => post.message).toBe('first');
  await field.fill('second, and more');
  expect(Navigation.openIds()).toContain(Screens.EDIT_POST);
});

test('one types on behind a picked suggestion', async () => {
  getServer().client.autocompleteUsers = async () => ({ users: [apiUser('cleo')] });
  await open();
  await expect.element(field).toHaveFocus();
  await field.fill('Ahoy @cl');
  await expect.element(button('cleo')).toBeVisible();
  await userEvent.keyboard('!{ArrowLeft}');
  await button('cleo').click();
  await userEvent.keyboard('there');
  await expect.element(field).toHaveValue('Ahoy @cleo there!');
});
