/*
 * Runs the hook without its screen, with the sign-in page as a promise that the test settles. A
 * session can reach the hook as the result of that page, through `finish`, or as a link to the
 * app, through `receive`. The tests check that only the first one counts, that a failed attempt
 * leaves room for another, and that a patient one goes on waiting after the user has returned.
 */
import { type AuthResult, openAuthSession } from '@platform/media/auth_session';
import { Linking } from 'react-native';
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { LocaleProvider } from '@/hooks/user_locale';
import { useSsoAttempt } from './use_sso_attempt';

// The hook ignores links that do not start with this redirect address, so `callback` has to build
// on the same one.
vi.mock('@platform/media/auth_session', () => ({
  getAuthRedirect: () => 'https://app.example/auth/callback',
  openAuthSession: vi.fn(),
}));
vi.mock('@/utils/log');

const FAILED = 'Your login attempt failed. Please try again.';
/**
 * With an empty token the link counts as one without a session.
 */
const callback = (token: string) => `https://app.example/auth/callback?VLAUTHTOKEN=${token}&VLCSRF=csrf`;
const receive = (url: string) => Linking.emit('url', { url });

/** Waits until the sign-in page has been opened without a press. */
async function begin({ isPatient = false } = {}) {
  // The promise runs its function at once, so `finish` is already the real resolver when it is
  // returned.
  let finish = (_result: AuthResult) => {};
  const session = new Promise<AuthResult>((resolve) => {
    finish = resolve;
  });
  // Drops the calls of earlier tests, since the poll below counts from zero.
  vi.mocked(openAuthSession).mockReset().mockReturnValue(session);
  const signIn = vi.fn(async (): Promise<string | undefined> => undefined);
  const options = { serverUrl: 'https://chat.example', ssoType: 'SAML', isPatient, signIn } as const;
  const hook = await renderHook(() => useSsoAttempt(options), {
    wrapper: ({ children }) => <LocaleProvider locale="en">{children}</LocaleProvider>,
  });
  // The hook opens the page from a timeout after mounting. Before that no attempt is running, and
  // a link would be ignored.
  await expect.poll(() => vi.mocked(openAuthSession).mock.calls.length).toBe(1);
  return { ...hook, finish, signIn };
}

test('an attempt takes the first session that its sign-in page sends, and only while it lasts', async () => {
  const { act, finish, signIn, unmount } = await begin();
  const redirect = encodeURIComponent('https://app.example/auth/callback');
  expect(openAuthSession).toHaveBeenCalledWith(
    `https://chat.example/login/sso/saml?action=mobile&redirect_to=${redirect}`,
  );
  // Another host, so the link is ignored and the attempt goes on waiting.
  receive(callback('stranger').replace('app.', 'other.'));
  expect(signIn).not.toHaveBeenCalled();
  receive(callback('first'));
  // The same session comes a second time, now as the page's result. The link has already ended the
  // attempt, so neither this nor the next link signs in again.
  await act(async () => finish({ type: 'success', url: callback('first') }));
  receive(callback('second'));
  expect(signIn.mock.calls).toEqual([[{ token: 'first', csrfToken: 'csrf' }]]);
  await unmount();
});

test('a failed attempt says so, and the next one begins anew', async () => {
  const { act, finish, result, signIn, unmount } = await begin();
  await act(async () => finish({ type: 'success', url: callback('') }));
  expect(result.current.error).toBe(FAILED);

  // An attempt that is not patient shows the same text when the page cannot be opened.
  vi.mocked(openAuthSession).mockRejectedValueOnce(new Error('No window'));
  await act(() => result.current.start());
  expect(result.current.error).toBe(FAILED);

  // `isAuthenticated` is set before `signIn` answers, so its error text has to take that back.
  signIn.mockResolvedValueOnce('Locked out');
  vi.mocked(openAuthSession).mockResolvedValueOnce({ type: 'success', url: callback('third') });
  await act(() => result.current.start());
  expect(result.current).toMatchObject({ error: 'Locked out', isAuthenticated: false });
  await unmount();
  receive(callback('late'));
  expect(signIn).toHaveBeenCalledOnce();
});

test('who comes back from another browser without a session can try again, while a late session still counts', async () => {
  const { act, finish, result, signIn, unmount } = await begin({ isPatient: true });
  expect(result.current.isBack).toBe(false);
  // A dismissal brings no `url`. A patient attempt then reports `isBack` instead of an error and
  // keeps running.
  await act(async () => finish({ type: 'dismiss' }));
  expect(result.current).toMatchObject({ error: '', isBack: true });

  // This page never ends, so the session can only come through the link. `start` would not resolve
  // either, hence the `void` below.
  vi.mocked(openAuthSession).mockReturnValueOnce(new Promise(() => {}));
  await act(async () => void result.current.start());
  expect(result.current.isBack).toBe(false);
  await act(async () => receive(callback('late')));
  expect(signIn).toHaveBeenCalledOnce();
  await unmount();
});
