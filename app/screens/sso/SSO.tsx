/*
 * Connects an attempt to sign in through another service with the app's own login. `useSsoAttempt`
 * opens the page and waits for a session, then hands it to `signIn`, which logs in to the server
 * and opens the home screen. A failure travels back as text through the hook's `error`, which
 * decides with `isAuthenticated` and `isBack` what is drawn.
 */
import type { AuthResult } from '@platform/media/auth_session';
import { type IntlShape, useIntl } from 'react-intl';
import { ssoLogin } from '@/actions/remote/session';
import { openHome } from '@/components/sign_in/open_home';
import { SignInFrame } from '@/components/sign_in/SignInFrame';
import { SignInServer } from '@/components/sign_in/SignInServer';
import { useNewServerClosing } from '@/hooks/use_new_server_closing';
import type { LaunchOptions } from '@/navigation/launch_options';
import type { ApiClientConfig } from '@/types/config';
import { logWarning } from '@/utils/log';
import { getFullErrorMessage, isErrorWithUrl } from '@/utils/server/client_error';
import type { SsoType } from '@/utils/server/server';
import { AuthError, AuthRedirect, AuthSuccess } from './AuthStatus';
import { useSsoAttempt } from './use_sso_attempt';

interface Props extends LaunchOptions {
  begun?: Promise<AuthResult>;
  componentId: string;
  closeButtonId?: string;
  config: ApiClientConfig;
  serverDisplayName: string;
  serverUrl: string;
  ssoType: SsoType;
}

/** Shown while the user signs in on the page of another service. */
export function SSO(props: Props) {
  // `launch` collects the remaining props, the launch options, which go on to `openHome`.
  const { begun, componentId, closeButtonId, config, serverDisplayName, serverUrl, ssoType, ...launch } = props;
  const intl = useIntl();
  useNewServerClosing({ componentId, closeButtonId }, serverUrl);
  const { error, isAuthenticated, isBack, start } = useSsoAttempt({
    serverUrl,
    ssoType,
    begun,
    isPatient: config.MobileExternalBrowser === 'true',
    // A returned text counts as failure and `undefined` as success, so an error must not be
    // described by an empty text.
    async signIn({ token, csrfToken }) {
      const { DiagnosticId = '' } = config;
      const result = await ssoLogin(serverUrl, serverDisplayName, {
        serverIdentifier: DiagnosticId,
        bearerToken: token,
        csrfToken,
      });
      // Only an error together with `failed` ends the attempt. Without `failed`, the error is
      // passed on to `openHome` and the user still gets in.
      if (result.failed && result.error) {
        logWarning('Failed to set store from local data', result.error);
        return describe(result.error, intl);
      }
      void openHome(launch, serverUrl, result.error);
      return undefined;
    },
  });
  // The error is tested first, so it wins over the other states.
  return (
    <SignInFrame componentId={componentId}>
      <SignInServer isCentred name={serverDisplayName} url={serverUrl} />
      {error ? (
        <AuthError error={error} retry={start} />
      ) : isAuthenticated ? (
        <AuthSuccess />
      ) : (
        <AuthRedirect retry={isBack ? start : undefined} />
      )}
    </SignInFrame>
  );
}

/**
 * Adds a second line with the address if the error carries one that is not empty.
 */
const describe = (error: unknown, intl: IntlShape) =>
  getFullErrorMessage(error, intl) + (isErrorWithUrl(error) && error.url ? `\nURL: ${error.url}` : '');
