import { getAuthRedirect, openAuthSession } from '@platform/media/auth_session';
import type { SsoType } from '@/utils/server/server';

const PAGES: Record<SsoType, string> = {
  SAML: '/login/sso/saml?action=mobile',
  GITLAB: '/oauth/gitlab/mobile_login',
  GOOGLE: '/oauth/google/mobile_login',
  OFFICE365: '/oauth/office365/mobile_login',
  OPENID: '/oauth/openid/mobile_login',
};

/** Opens the page on which the user signs in through another service. Resolves when that has ended. */
export async function openLoginPage(serverUrl: string, type: SsoType) {
  const page = new URL(serverUrl + PAGES[type]);
  page.searchParams.set('redirect_to', getAuthRedirect());
  return openAuthSession(page.href);
}

/** Reads the session from the link with which the sign-in page returns to the app. Undefined if there is none. */
export function sessionIn(callback: string) {
  const { searchParams } = new URL(callback);
  const [token, csrfToken] = [searchParams.get('VLAUTHTOKEN'), searchParams.get('VLCSRF')];
  return token && csrfToken ? { token, csrfToken } : undefined;
}
