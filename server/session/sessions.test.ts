/*
 * Tests signing in, the end of a session, presence and the external sign-in page with real
 * requests to two test servers. The second server differs only in its short sessions, so that one
 * test can wait for the end of one.
 */
import { MFA_CODE } from '@server/seed/people';
import { TestServer } from '@server/testing/test_server';
import { expect, test } from 'vitest';
import type { ApiSession } from '@/types/session';
import type { ApiUserStatus } from '@/types/user';

const server = new TestServer();
/**
 * In milliseconds: a session here is over 1.5 seconds after the sign-in.
 */
const forgetful = new TestServer({ sessionLength: 1500 });

// Otto's password is right, as a wrong one would give the first error instead. Mia has to send a
// code as well, and "MIA" shows that capitals in a login name don't matter.
test.each([
  [{ login_id: 'ann', password: 'wrong' }, 401, 'api.user.login.invalid_credentials_email_username'],
  [{ login_id: 'otto', password: 'secret' }, 401, 'api.user.login.inactive.app_error'],
  [{ login_id: 'mia', password: 'secret' }, 401, 'mfa.validate_token.authenticate.app_error'],
  [{ login_id: 'MIA', password: 'secret', token: MFA_CODE }, 200, expect.any(String)],
])('a login with %j gives %i', async (body, status, id) => {
  const answer = await fetch(`${server.url}/api/v4/users/login`, { method: 'POST', body: JSON.stringify(body) });
  expect([answer.status, (await answer.json()).id]).toEqual([status, id]);
  expect(answer.headers.has('token')).toBe(status === 200);
  expect(answer.headers.get('cache-control')).toBeNull();
});

test('a session ends in time', async () => {
  const bob = await forgetful.signIn('bob');
  const [session] = await bob.ask<ApiSession[]>('GET', '/users/me/sessions');
  expect(session?.expires_at).toBeGreaterThan(Date.now());
  // Asks again and again, since the session still works at first and turns to 401 only once its
  // time is up.
  await expect.poll(async () => (await bob.fetch('GET', '/users/me')).status, { timeout: 10_000 }).toBe(401);
});

test('presence follows the websocket until a status is set by hand', async () => {
  const [ann, bob] = await Promise.all([server.signIn('ann'), server.signIn('bob')]);
  const status = async () => (await ann.ask<ApiUserStatus>('GET', `/users/${bob.id}/status`)).status;
  expect(await status()).toBe('offline');
  await bob.connect();
  expect(await status()).toBe('online');
  // Set while Bob is connected, so that the disconnection below has a status to leave alone.
  await bob.ask('PUT', '/users/me/status', { user_id: bob.id, status: 'dnd', manual: true });
  await bob.disconnect();
  expect(await status()).toBe('dnd');
});

test.each(['/login/sso/saml?action=mobile', '/oauth/openid/mobile_login?'])(
  'the sign-in page at %s sends people back with a session',
  async (page) => {
    // Both pages already contain a question mark, so the parameter can be appended with "&" in
    // either case.
    const address = `${server.url}${page}&redirect_to=${encodeURIComponent('https://app.example/auth/callback')}`;
    expect(await (await fetch(address)).text()).toContain('<form');
    const signIn = (password: string) => {
      const body = new FormData();
      body.set('login_id', 'mia');
      body.set('password', password);
      // Without "manual", fetch would follow the redirect to the app's address, and the location
      // header could not be read.
      return fetch(address, { method: 'POST', body, redirect: 'manual' });
    };
    expect((await signIn('wrong')).status).toBe(401);
    // Mia gets in without her code here, unlike at the API's login.
    const back = new URL((await signIn('secret')).headers.get('location') ?? '');
    expect(back.origin + back.pathname).toBe('https://app.example/auth/callback');
    expect(back.searchParams.get('VLCSRF')).toBeTruthy();
    const headers = { authorization: `Bearer ${back.searchParams.get('VLAUTHTOKEN')}` };
    expect(await (await fetch(`${server.url}/api/v4/users/me`, { headers })).json()).toMatchObject({ username: 'mia' });
  },
);
