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
  /** The first attempt, where the press that led here has begun it. */
  begun?: Promise<AuthResult>;
  /** Whoever comes back without a session may still be signing in elsewhere. */
  isPatient: boolean;
  /** Takes over the session. Gives what went wrong. */
  signIn: (session: { token: string; csrfToken: string }) => Promise<string | undefined>;
}

/**
 * Sends the person to a sign-in page, the first time by itself. An attempt takes one answer, by whichever road that
 * comes, until the next attempt begins or the screen closes.
 */
export function useSsoAttempt({ serverUrl, ssoType, begun, isPatient, signIn }: Options) {
  const intl = useIntl();
  const [error, setError] = useState('');
  const [isAuthenticated, setAuthenticated] = useState(false);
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
    try {
      const { url } = await opened;
      if (url) await take(url);
      else if (running.current === attempt && !isPatient) setError(intl.formatMessage(FAILED));
    } catch (failure) {
      logWarning('The sign-in page could not be opened', failure);
      if (running.current === attempt) setError(intl.formatMessage(isPatient ? NOT_OPENED : FAILED));
    }
  };
  const start = () => follow(openLoginPage(serverUrl, ssoType));

  // biome-ignore lint/correctness/useExhaustiveDependencies: the screen stays with one server and service.
  useEffect(() => {
    const timer = setTimeout(() => (begun ? follow(begun) : start())); // strict mode would open two windows at once
    const subscription = Linking.addEventListener('url', ({ url }) => void take(url));
    return () => {
      clearTimeout(timer);
      subscription.remove();
      running.current = undefined;
    };
  }, []);
  return { error, isAuthenticated, start };
}

const FAILED = {
  id: t('mobile.oauth.failed_to_login'),
  defaultMessage: 'Your login attempt failed. Please try again.',
};
const NOT_OPENED = {
  id: t('mobile.oauth.failed_to_open_link'),
  defaultMessage: 'The link failed to open. Please try again.',
};
