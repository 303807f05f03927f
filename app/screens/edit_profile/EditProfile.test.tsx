/*
 * Runs the profile screen in a browser against a test server whose profile requests are replaced
 * by spies. Each test opens the screen through `open`, acts on it as a user would, and then checks
 * what was sent or shown. `updateLocalUser` stands for changes that reach the store from elsewhere
 * while the screen is open. The spies in `sent` are set up anew before each test, so a rejection
 * queued with `Once` has to be added inside the test, before the save that should fail.
 */
import { ConnectionError } from '@platform/http/connection_error';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { updateLocalUser } from '@/actions/local/user';
import { button, openTestPostScreens } from '@/components/testing/test_post_screens';
import { SERVER } from '@/components/testing/test_server';
import { Screens } from '@/constants';
import { apiUser } from '@/database/testing/test_records';
import { dismissAllModals, showModal } from '@/navigation/navigation';
import { BottomSheet } from '@/screens/bottom_sheet/BottomSheet';
import { EditProfile } from './EditProfile';

const { getServer, show } = openTestPostScreens({
  [Screens.BOTTOM_SHEET]: BottomSheet,
  [Screens.EDIT_PROFILE]: EditProfile,
});

const screen = page.getByTestId('edit_profile.screen');
/**
 * Exact, since a name is otherwise matched as a part of longer labels too.
 */
const field = (name: string) => page.getByRole('textbox', { name, exact: true });

let sent: ReturnType<typeof answerRequests>;

/**
 * By default each request succeeds. `patchMe` answers with the user as patched, so that the store
 * can take over the new values.
 */
function answerRequests() {
  const { client } = getServer();
  const fields = ['Pier', 'Boat'].map((name) => ({ id: name.toLowerCase(), name, type: 'text' }));
  vi.spyOn(client, 'getCustomProfileAttributeFields').mockResolvedValue(fields);
  vi.spyOn(client, 'getCustomProfileAttributeValues').mockResolvedValue({ pier: '4', boat: 'Tern' });
  return {
    patch: vi.spyOn(client, 'patchMe').mockImplementation(async (patch) => apiUser('me', { ...patch, update_at: 2 })),
    attributes: vi.spyOn(client, 'updateCustomProfileAttributeValues').mockResolvedValue({}),
    removal: vi.spyOn(client, 'setDefaultProfileImage').mockResolvedValue({ status: 'OK' }),
  };
}

beforeEach(async () => {
  sent = answerRequests();
  // Without this flag the screen has no custom attributes, and `open` would wait for "Pier" in
  // vain.
  await getServer().setConfig({ FeatureFlagCustomProfileAttributes: 'true' });
});

async function open() {
  await show();
  await showModal(Screens.EDIT_PROFILE, 'Your Profile');
  // Attribute values are requested from the server, so their arrival shows that the form is
  // complete and can be typed into.
  await expect.element(field('Pier')).toHaveValue('4');
}

test('any changed field is saved, and what was changed elsewhere is left as it is', async () => {
  await open();
  await expect.element(button('Save')).toBeDisabled();
  await field('First Name').fill(' Bob ');
  await field('Position').fill('B');
  // The store changes under a field that already holds typed text. Once that text is cleared, the
  // field falls back to the stored "Diver" and not to the value it opened with.
  await updateLocalUser(SERVER, { position: 'Diver' });
  await field('Position').fill('');
  await expect.element(field('Position')).toHaveValue('Diver');
  await button('Save').click();
  await expect.element(screen).not.toBeInTheDocument();
  // " Bob " is sent without its blanks, and the position goes out as "Diver", so the change made
  // elsewhere isn't overwritten.
  expect(sent.patch.mock.calls.map(([patch]) => patch)).toMatchObject([{ first_name: 'Bob', position: 'Diver' }]);
  expect(sent.attributes).not.toHaveBeenCalled();
});

test('the return key passes over locked fields and saves at the last; only changed attributes are sent', async () => {
  await open();
  await field('Username').click();
  // Email stands between the two fields and is read-only, so the focus skips it.
  await userEvent.keyboard('{Enter}');
  await expect.element(field('Nickname')).toHaveFocus();
  await field('Pier').fill('5');
  // Enter saves here because "Pier" is the last field of the form, although the mock lists it
  // before "Boat".
  await userEvent.keyboard('{Enter}');
  await expect.element(screen).not.toBeInTheDocument();
  // "Boat" keeps its "Tern" and is therefore left out of the request.
  expect(sent.attributes.mock.calls).toEqual([[{ pier: '5' }]]);
});

test('a refused profile says why under the username, and can be sent again', async () => {
  // Only the first call fails; the second one falls back to the mock that succeeds.
  sent.patch.mockRejectedValueOnce(new Error('That name is taken.'));
  await open();
  await field('Username').fill('ann');
  await field('Boat').fill('Gull');
  await button('Save').click();
  await expect.element(field('Username')).toHaveAccessibleDescription('That name is taken.');
  // Attributes wait for the profile to be accepted, so a refusal must hold them back. The change
  // to "Boat" isn't lost: it goes out with the second attempt.
  expect(sent.attributes).not.toHaveBeenCalled();
  await field('Username').fill('anne');
  await button('Save').click();
  await expect.element(screen).not.toBeInTheDocument();
  expect(sent.attributes.mock.calls).toEqual([[{ boat: 'Gull' }]]);
});

test('a lost connection shows at the top, and is not blamed on the username', async () => {
  // The rejections are used up in order: the first save is refused by the server, the second
  // doesn't reach it.
  sent.patch
    .mockRejectedValueOnce(new Error('That name is taken.'))
    .mockRejectedValueOnce(new ConnectionError('refused', 'ECONNREFUSED'));
  await open();
  await field('Username').fill('ann');
  await button('Save').click();
  await expect.element(field('Username')).toHaveAccessibleDescription('That name is taken.');
  await button('Save').click();
  await expect.element(page.getByTestId('edit_profile.error.text')).toHaveTextContent('Cannot connect to the server.');
  // The description from the first attempt has to be gone, or the old reason would stand beside
  // the new error.
  await expect.element(field('Username')).not.toHaveAccessibleDescription();
});

test('a refusal is not blamed on a username that was left as it is', async () => {
  // Same kind of refusal as for a taken name, but here the username is unchanged, so the reason
  // belongs at the top.
  sent.patch.mockRejectedValueOnce(new Error('That position is too long.'));
  await open();
  await field('Position').fill('Captain');
  await button('Save').click();
  await expect.element(page.getByTestId('edit_profile.error.text')).toHaveTextContent('That position is too long.');
  await expect.element(field('Username')).not.toHaveAccessibleDescription();
});

test('a removal stays on show whatever the store says, and its failure keeps the screen open', async () => {
  // A function, because the image comes and goes: each call looks at the document as it is then
  // and gives null if there is no image.
  const photo = () => page.getByTestId('edit_profile.profile_picture').element().querySelector('img');
  sent.removal.mockRejectedValueOnce(new Error('No connection'));
  await updateLocalUser(SERVER, { last_picture_update: 5 });
  await open();
  await expect.poll(photo).not.toBeNull();
  await button('Change profile photo').click();
  await button('Remove Photo').click();
  // The nickname is changed along with the picture as a signal. Once "Bobby" shows, the update has
  // reached the screen, and the missing image proves that the removal outlasted it.
  await updateLocalUser(SERVER, { last_picture_update: 6, nickname: 'Bobby' });
  await expect.element(field('Nickname')).toHaveValue('Bobby');
  expect(photo()).toBeNull();

  await button('Save').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('No connection');
  // The failed removal is still pending, so saving again sends it a second time without another
  // choice of "Remove Photo".
  await button('Save').click();
  await expect.element(screen).not.toBeInTheDocument();
  expect(sent.removal).toHaveBeenCalledTimes(2);
  // No text was changed, so a picture on its own must not cause a patch.
  expect(sent.patch).not.toHaveBeenCalled();
});

test('a profile that was carried off holds its texts, attributes and picture when it opens again', async () => {
  await updateLocalUser(SERVER, { last_picture_update: 5 });
  await open();
  await field('Nickname').fill('Bobby');
  await field('Boat').fill('Gull');
  await button('Change profile photo').click();
  await button('Remove Photo').click();
  // Closes the screen without its close button, which would have discarded the changes.
  await dismissAllModals();
  await showModal(Screens.EDIT_PROFILE, 'Your Profile');
  // "Gull" instead of the server's "Tern" shows that the kept text wins over the loaded value.
  await expect.element(field('Boat')).toHaveValue('Gull');
  await button('Save').click();
  await expect.element(screen).not.toBeInTheDocument();
  expect(sent.removal).toHaveBeenCalledOnce();
  expect(sent.patch.mock.lastCall?.[0]).toMatchObject({ nickname: 'Bobby' });
  expect(sent.attributes.mock.lastCall?.[0]).toEqual({ boat: 'Gull' });
});

test.each([
  ['', ['Email']],
  ['openid', ['Username', 'Email']],
  ['gitlab', ['First Name', 'Last Name', 'Username', 'Email']],
  ['saml', ['First Name', 'Username', 'Email', 'Nickname']],
])('who signs in through "%s" cannot edit %s', async (auth_service, locked) => {
  // Both settings hold for all four rows, yet first name and nickname are locked together only for
  // "saml". This shows that a lock depends on how the user signs in as well as on the setting.
  await getServer().setConfig({ SamlFirstNameAttributeSet: 'true', LdapNicknameAttributeSet: 'true' });
  await updateLocalUser(SERVER, { auth_service });
  await open();
  // Found in document order, so the expected names have to be listed in the order of the form.
  const inputs = screen.element().querySelectorAll('input[readonly]');
  expect(Array.from(inputs, (input) => input.ariaLabel)).toEqual(locked);
});
