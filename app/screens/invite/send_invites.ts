import type { IntlShape } from 'react-intl';
import { addUsersToTeam, getTeamMembersByIds, sendEmailInvitesToTeam } from '@/actions/remote/team';
import { ServerErrors } from '@/constants/server_errors';
import { t } from '@/i18n/messages';
import type { ApiError } from '@/types/team';
import type { ApiUser } from '@/types/user';
import { UNKNOWN } from '@/utils/server/client_error';
import { isEmail } from '@/utils/text/text';
import { isGuest } from '@/utils/user/user';
import { ensureString, fieldsOf } from '@/utils/values';

/** A user of the server, or the e-mail address of somebody who has no account. */
export type Invitee = ApiUser | string;

/** The people to invite by `keyOf`, in the order in which they were picked. */
export type Invitees = ReadonlyMap<string, Invitee>;

export const keyOf = (invitee: Invitee) => (typeof invitee === 'string' ? invitee : invitee.id);

export const isInvitee = (value: unknown): value is Invitee =>
  typeof value === 'string' || typeof fieldsOf(value).id === 'string';

/** The e-mail addresses in a text that holds nothing else but commas and the like, as a pasted list. */
export function readAddresses(text: string): string[] {
  const parts = text.split(/[\s,;]+/).filter(Boolean);
  return parts.every(isEmail) ? parts : [];
}

export interface InviteEntry {
  /** What `keyOf` gives for the invitee: a user's id or an e-mail address. */
  userId: string;
  reason: string;
}

export interface InviteResult {
  sent: InviteEntry[];
  notSent: InviteEntry[];
  /** Nobody knows whether these were sent, so they aren't sent again. */
  inDoubt: InviteEntry[];
}

interface Inviter {
  serverUrl: string;
  teamId: string;
  teamDisplayName: string;
  isAdmin: boolean;
  intl: IntlShape;
}

const GUEST = {
  id: t('invite.members.user_is_guest'),
  defaultMessage: 'Contact your admin to make this guest a full member',
};
const MEMBER = { id: t('invite.members.already_member'), defaultMessage: 'This person is already a team member' };
const ADDED = { id: t('invite.summary.member_invite'), defaultMessage: 'Invited as a member of {teamDisplayName}' };
const MAILED = { id: t('invite.summary.email_invite'), defaultMessage: 'An invitation email has been sent' };
const NO_SMTP = { id: t('invite.summary.smtp_failure'), defaultMessage: 'SMTP is not configured in System Console' };

/**
 * Adds the users and mails the addresses. Undefined if a request fails; earlier ones keep their effect, and `sent` gets
 * those whom they have invited. Give it again for the next try, which leaves them out.
 */
export async function sendInvites(
  inviter: Inviter,
  invitees: Invitee[],
  sent: InviteEntry[] = [],
): Promise<InviteResult | undefined> {
  const left = withoutSent(invitees, sent);
  const users = left.filter((invitee) => typeof invitee !== 'string');
  const addresses = left.filter((invitee) => typeof invitee === 'string');
  const result: InviteResult = { sent, notSent: [], inDoubt: [] };
  const newcomers = users.length ? await findNewcomers(inviter, users, result) : [];
  if (!newcomers) return undefined;
  if (newcomers.length && !(await addUsers(inviter, newcomers, result))) return undefined;
  if (addresses.length && !(await mailAddresses(inviter, addresses, result))) return undefined;
  return { ...result, sent: sent.filter(({ userId }) => invitees.some((invitee) => keyOf(invitee) === userId)) };
}

export const withoutSent = (invitees: Invitee[], sent: InviteEntry[]) =>
  invitees.filter((invitee) => !sent.some(({ userId }) => userId === keyOf(invitee)));

// Each step adds those it has dealt with to `result`. If its request fails, it returns undefined or false.

async function findNewcomers({ serverUrl, teamId, intl }: Inviter, users: ApiUser[], result: InviteResult) {
  const { members } = await getTeamMembersByIds(serverUrl, teamId, { userIds: users.map(keyOf) });
  if (!members) return undefined;
  const inTeam = new Set(members.filter(({ delete_at }) => !delete_at).map(({ user_id }) => user_id));
  const newcomers: string[] = [];
  for (const { id, roles } of users) {
    if (isGuest(roles)) result.notSent.push({ userId: id, reason: intl.formatMessage(GUEST) });
    else if (inTeam.has(id)) result.notSent.push({ userId: id, reason: intl.formatMessage(MEMBER) });
    else newcomers.push(id);
  }
  return newcomers;
}

async function addUsers({ serverUrl, teamId, teamDisplayName, intl }: Inviter, ids: string[], result: InviteResult) {
  const { members } = await addUsersToTeam(serverUrl, teamId, { userIds: ids });
  if (!members) return false;
  for (const userId of ids) {
    const error = members.find((entry) => entry.error && entry.user_id === userId)?.error;
    if (error) result.notSent.push({ userId, reason: reasonOf(error, intl) });
    else result.sent.push({ userId, reason: intl.formatMessage(ADDED, { teamDisplayName }) });
  }
  return true;
}

async function mailAddresses({ serverUrl, teamId, isAdmin, intl }: Inviter, addresses: string[], result: InviteResult) {
  const { members, inDoubt } = await sendEmailInvitesToTeam(serverUrl, teamId, addresses);
  if (inDoubt) {
    result.inDoubt = inDoubt.map((userId) => ({ userId, reason: '' }));
    return true;
  }
  if (!Array.isArray(members)) return false;
  for (const userId of addresses) {
    // The server may return the address in lower case.
    const error = members.find((entry) => entry.error && isSameAddress(entry.email, userId))?.error;
    const lacksSmtp = isAdmin && error?.server_error_id === ServerErrors.SEND_EMAIL_WITH_DEFAULTS_ERROR;
    if (error) result.notSent.push({ userId, reason: lacksSmtp ? intl.formatMessage(NO_SMTP) : reasonOf(error, intl) });
    else result.sent.push({ userId, reason: intl.formatMessage(MAILED) });
  }
  return true;
}

const isSameAddress = (answered: unknown, typed: string) =>
  ensureString(answered).toLowerCase() === typed.toLowerCase();

const reasonOf = (error: ApiError, intl: IntlShape) => ensureString(error.message) || intl.formatMessage(UNKNOWN);
