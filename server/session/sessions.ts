/*
 * Signs users in and out and keeps their sessions in the store, by token. A login goes through
 * identify and checkPassword, which throw a Refusal on failure, and only then to startSession.
 * Later requests are matched to a session by sessionOf, and whatever ends a session goes through
 * endSession, so that the store and the hub both forget the token.
 */
import { randomUUID } from 'node:crypto';
import type { Chat } from '@server/chat';
import { Answer, invalid, Refusal } from '@server/http/answer';
import type { OpenCall } from '@server/http/call';
import { openRoutes, routes } from '@server/http/router';
import { demandSelf } from '@server/role/roles';
import type { Store } from '@server/store';
import type { ApiSession } from '@/types/session';
import type { ApiUser } from '@/types/user';

const THIRTY_DAYS = 30 * 24 * 60 * 60_000;

export const openSessionRoutes = openRoutes({
  'POST /users/login': (call) => {
    // Throws before a session exists, so a failed login leaves nothing behind in the store.
    const user = identify(call);
    const { token, session } = startSession(call.chat, user, {
      deviceId: call.body.text('device_id'),
      agent: call.header('user-agent'),
    });
    return new Answer(200, user, { Token: token, 'Set-Cookie': `VLCSRF=${session.props?.csrf}; Path=/; SameSite=Lax` });
  },
  'POST /users/password/reset/send': ({ body }) => {
    // An address with an @ is accepted and nothing more is done, whether or not a user has it.
    if (!body.text('email').includes('@')) throw invalid('email');
  },
});

export const sessionRoutes = routes({
  'POST /users/logout': ({ chat, token }) => endSession(chat, token),
  'GET /users/:user/sessions': (call) => {
    demandSelf(call.chat, call.user.id, call.part('user'));
    return [...call.store.sessions.values()].filter(({ user_id }) => user_id === call.part('user'));
  },
  'POST /users/:user/sessions/revoke/all': (call) => {
    demandSelf(call.chat, call.user.id, call.part('user'));
    endSessions(call.chat, call.part('user'));
  },
  'PUT /users/sessions/device': ({ session, body }) => {
    session.device_id = body.text('device_id');
    Object.assign(session.props ?? {}, {
      device_notification_disabled: body.text('device_notification_disabled'),
      mobile_version: body.text('mobile_version'),
    });
  },
});

/**
 * Checks nothing about the user: callers must have verified the password first.
 */
export function startSession(
  { store, settings }: Chat,
  user: ApiUser,
  { deviceId = '', agent = '' }: { deviceId?: string; agent?: string } = {},
) {
  // A UUID without its dashes has 32 hex digits, of which the first 26 are kept.
  const token = randomUUID().replaceAll('-', '').slice(0, 26);
  const now = Date.now();
  const session: ApiSession = {
    id: store.newId(),
    create_at: now,
    expires_at: now + (settings.sessionLength ?? THIRTY_DAYS),
    last_activity_at: now,
    user_id: user.id,
    device_id: deviceId,
    roles: user.roles,
    props: { csrf: randomUUID(), os: systemOf(agent), platform: 'Mobile' },
  };
  store.sessions.set(token, session);
  return { token, session };
}

/** The session that a token belongs to, and its user. Undefined if there is none or it has expired. */
export function sessionOf({ store }: Chat, authorization: string) {
  // The scheme is removed in any case of letters; a bare token passes through unchanged.
  const token = authorization.replace(/^bearer /i, '');
  const session = store.sessions.get(token);
  const user = store.users.get(session?.user_id ?? '');
  // A session without expires_at counts as expired, and one is over at the very millisecond it
  // names. The expired entry stays in the map.
  if (!session || !user || (session.expires_at ?? 0) <= Date.now()) return undefined;
  return { token, session, user };
}

function endSession({ store, hub }: Chat, token: string) {
  store.sessions.delete(token);
  hub.endSession(token);
}

export function endSessions(chat: Chat, userId: string) {
  // Deleting entries from a Map during its own loop is allowed in JavaScript; the remaining ones
  // are still visited.
  for (const [token, { user_id }] of chat.store.sessions) if (user_id === userId) endSession(chat, token);
}

/**
 * A user without a stored code is compared with their own input, which always matches. With a
 * stored code, a missing or different token is refused.
 */
function identify(call: OpenCall) {
  const user = checkPassword(call);
  const { store, body } = call;
  if (body.text('token') !== (store.mfaCodes.get(user.id) ?? body.text('token'))) {
    throw new Refusal(401, 'mfa.validate_token.authenticate.app_error', 'Invalid MFA token.');
  }
  return user;
}

/**
 * An unknown name, a bot and a wrong password get the same answer. That an account is deactivated
 * is told only after the password has proved right.
 */
export function checkPassword({ chat: { settings }, store, body }: OpenCall) {
  // An id goes first; the login name is tried only if no user has that id.
  const user = store.users.get(body.text('id')) ?? findByLogin(store, body.text('login_id'));
  if (!user || user.is_bot || body.text('password') !== (store.passwords.get(user.id) ?? settings.password)) {
    throw new Refusal(
      401,
      'api.user.login.invalid_credentials_email_username',
      'Enter a valid email or username and/or password.',
    );
  }
  if (user.delete_at) {
    throw new Refusal(
      401,
      'api.user.login.inactive.app_error',
      'Login failed because your account has been deactivated.',
    );
  }
  return user;
}

function findByLogin(store: Store, login: string) {
  // Usernames are compared as stored, so they must be in lower case to be found: " MIA " becomes
  // "mia". Emails are lowered on both sides.
  const name = login.trim().toLowerCase();
  for (const user of store.users.values()) if (user.username === name || user.email.toLowerCase() === name) return user;
  return undefined;
}

/**
 * Every agent that doesn't match counts as Android, also a missing one.
 */
const systemOf = (agent: string) => (/iphone|ipad|ios/i.test(agent) ? 'iOS' : 'Android');
