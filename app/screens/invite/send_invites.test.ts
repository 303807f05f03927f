/*
 * Tests `sendInvites` against a test server, with the platform's network, keychain and websocket
 * modules replaced. The helper `invite` turns names into invitees, sends them, and translates the
 * result back into readable lines. The tests cover the reason given to each person, refusals
 * without a text, failed requests and answers that get lost on the way.
 */
import { createIntl } from 'react-intl';
import { expect, test, vi } from 'vitest';
import { line, lost, mendLine } from '@/actions/testing/test_line';
import { openTestPosts } from '@/actions/testing/test_posts';
import { NetworkManagerSingleton } from '@/managers/network_manager';
import type { ApiUser } from '@/types/user';
import { type Invitee, keyOf, sendInvites } from './send_invites';

// Vitest moves these calls above the imports, so the factories have to load their helpers with a
// dynamic import. The relay comes from the same module as `line`, through which tests disturb the
// connection.
vi.mock('@platform/http/relay_fetch', async () => (await import('@/actions/testing/test_line')).relay);
vi.mock('@platform/credentials/keychain', async () => (await import('@/actions/testing/test_platform')).keychain);
vi.mock('@/managers/websocket_manager', async () => (await import('@/actions/testing/test_platform')).silence);
vi.mock('@/utils/log');

const { server, getAnn, getBoats, fault } = openTestPosts();

/**
 * No translations are given, so the reasons are the default messages that the tests spell out.
 */
const intl = createIntl({ locale: 'en', onError: () => {} });
const user = (name: string) => getAnn().ask<ApiUser>('GET', `/users/username/${name}`);

/** Sends invitations, and returns the result as lines with a name and a reason. */
async function invite(names: string[], { isAdmin = false }: { isAdmin?: boolean } = {}) {
  // `Promise.all` keeps the order of `names`, which `lineOf` relies on to get from a key back to a
  // name by its index.
  const invitees = await Promise.all(
    names.map(async (name): Promise<Invitee> => (name.includes('@') ? name : user(name))),
  );
  const inviter = { serverUrl: server.url, teamId: getBoats().team_id, teamDisplayName: 'Harbour', isAdmin, intl };
  const result = await sendInvites(inviter, invitees);
  const lineOf = ({ userId, reason }: { userId: string; reason: string }) =>
    `${names[invitees.map(keyOf).indexOf(userId)]}: ${reason}`;
  if (!result) return undefined;
  const { inDoubt, ...known } = result;
  // `inDoubt` is present only if it has entries, because spreading 0 adds nothing. Tests without
  // doubtful addresses needn't mention it.
  return {
    sent: known.sent.map(lineOf),
    notSent: known.notSent.map(lineOf),
    ...(inDoubt.length && { inDoubt: inDoubt.map(({ userId }) => userId) }),
  };
}

test('everybody is reported with their own outcome, and who has left the team can come back', async () => {
  // Dan must not count as a member afterwards, whether the server leaves him out or returns him
  // with `delete_at` set.
  await getAnn().ask('DELETE', `/teams/${getBoats().team_id}/members/${(await user('dan')).id}`);
  // The order of the reports follows the steps and not the input: guests and members are sorted
  // out first, then users are added, and addresses are mailed last. That is why Nemo, first in the
  // list, comes last.
  expect(await invite(['Nemo@Sea.invalid', 'new@example.org', 'logbook', 'wes', 'gus', 'cleo', 'dan'])).toEqual({
    sent: [
      'wes: Invited as a member of Harbour',
      'dan: Invited as a member of Harbour',
      'new@example.org: An invitation email has been sent',
    ],
    notSent: [
      'gus: Contact your admin to make this guest a full member',
      'cleo: This person is already a team member',
      'logbook: Bots cannot be invited to a team.',
      'Nemo@Sea.invalid: No email can be delivered to this address.',
    ],
  });
});

// The refusal is the same in both cases. Only an admin gets the hint about the configuration;
// others read the server's own message.
test.each([
  [true, 'SMTP is not configured in System Console'],
  [false, 'This server cannot send email.'],
])('without mail, admin: %s reads "%s"', async (isAdmin, reason) => {
  await server.control('config', { EnableEmailInvitations: 'false' });
  expect(await invite(['a@b.org'], { isAdmin })).toEqual({ sent: [], notSent: [`a@b.org: ${reason}`] });
});

test('an error without a message is a refusal too', async () => {
  const client = NetworkManagerSingleton.getClient(server.url);
  // The object itself marks the refusal. As it carries no text, `reasonOf` falls back to the
  // message for unknown errors.
  const error = { message: '' };
  vi.spyOn(client, 'addUsersToTeamGracefully').mockResolvedValue([{ user_id: (await user('wes')).id, error }]);
  vi.spyOn(client, 'sendEmailInvitesToTeamGracefully').mockResolvedValue([{ email: 'a@b.org', error }]);
  expect(await invite(['wes', 'a@b.org'])).toEqual({
    sent: [],
    notSent: ['wes: Unknown error occurred.', 'a@b.org: Unknown error occurred.'],
  });
});

// One user and one address, so that `sendInvites` needs all three requests: looking up members,
// adding and mailing.
test.each(['members/ids', 'members/batch', 'invite/email'])('when %s fails there is no report', async (path) => {
  await fault('POST', path, { status: 400 });
  expect(await invite(['wes', 'a@b.org'])).toBeUndefined();
});

test('who was added is reported although the answer was lost, and emails are in doubt', async () => {
  line.onChange = async (path, send) => {
    // The request is really carried out before its answer is thrown away, so wes does join the
    // team.
    const answer = await send();
    if (path.includes('batch') || path.includes('email')) throw lost();
    return answer;
  };
  expect(await invite(['wes', 'a@b.org'])).toEqual({
    sent: ['wes: Invited as a member of Harbour'],
    notSent: [],
    inDoubt: ['a@b.org'],
  });
  mendLine();
});

test('without a connection no email is in doubt', async () => {
  // Only an address is invited, so mailing is the first request of `sendInvites`, and it counts as
  // failed rather than doubtful.
  line.isDown = true;
  expect(await invite(['a@b.org'])).toBeUndefined();
  mendLine();
});
