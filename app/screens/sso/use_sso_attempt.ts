import { type AuthResult, getAuthRedirect } from '@platform/media/auth_session';
import { useEffect, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { Linking } from 'react-native';
import { t } from '@/i18n/messages';
import { logWarning } from '@/utils/log';
import type { SsoType } from '@/utils/server/server';
import { openLoginPage, sessionIn } from './login_page';

interface Options {
  serverUrl: string;
  ssoType: SsoType;
  /** The first attempt, if the press that opened this screen has already started it. */
  begun?: Promise<AuthResult>;
  /** Whether to keep waiting when the user returns without a session, since the sign-in may go on in another app. */
  isPatient: boolean;
  /** Signs in with the session. Resolves to an error text if that fails. */
  signIn: (session: { token: string; csrfToken: string }) => Promise<string | undefined>;
}

/**
 * Opens the sign-in page, the first time without a press. The session may come as the page's result or through a link
 * to the app. Only the first one counts, until the next attempt or the closing of the screen. `isBack` tells that the
 * user has returned without a session, while it may still come.
 */
export function useSsoAttempt({ serverUrl, ssoType, begun, isPatient, signIn }: Options) {
  const intl = useIntl();
  const [error, setError] = useState('');
  const [isAuthenticated, setAuthenticated] = useState(false);
  const [isBack, setBack] = useState(false);
  const running = useRef<symbol>(undefined);

  const take = async (url: string) => {
    if (!running.current || !url.startsWith(getAuthRedirect())) return;
    running.current = undefined;
    const session = sessionIn(url);
    setAuthenticated(Boolean(session));
    setError(session ? '' : intl.formatMessage(FAILED));
    const failure = session && (await signIn(session));
    if (!failure) return;
    setAuthenticated(false);
    setError(failure);
  };
  const follow = async (opened: Promise<AuthResult>) => {
    const attempt = Symbol(ssoType);
    running.current = attempt;
    setError('');
    setBack(false);
    try {
      const { url } = await opened;
      if (url) await take(url);
      else if (running.current !== attempt) return;
      else if (isPatient) setBack(true);
      else setError(intl.formatMessage(FAILED));
    } catch (failure) {
      logWarning('The sign-in page could not be opened', failure);
      if (running.current === attempt) setError(intl.formatMessage(isPatient ? NOT_OPENED : FAILED));
    }
  };
  const start = () => follow(openLoginPage(serverUrl, ssoType));

  // biome-ignore lint/correctness/useExhaustiveDependencies: server and service never change on this screen.
  useEffect(() => {
    const timer = setTimeout(() => (begun ? follow(begun) : start())); // or strict mode would open two windows
    const subscription = Linking.addEventListener('url', ({ url }) => void take(url));
    return () => {
      clearTimeout(timer);
      subscription.remove();
      running.current = undefined;
    };
  }, []);
  return { error, isAuthenticated, isBack, start };
}

const FAILED = {
  id: t('mobile.oauth.failed_to_login'),
  defaultMessage: 'Your login attempt failed. Please try again.',
};
const NOT_OPENED = {
  id: t('mobile.oauth.failed_to_open_link'),
  defaultMessage: 'The link failed to open. Please try again.',
};
