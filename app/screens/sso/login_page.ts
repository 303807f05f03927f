import type { SsoType } from '@/utils/server';

const PAGES: Record<SsoType, string> = {
  SAML: '/login/sso/saml?action=mobile',
  GITLAB: '/oauth/gitlab/mobile_login',
  GOOGLE: '/oauth/google/mobile_login',
  OFFICE365: '/oauth/office365/mobile_login',
  OPENID: '/oauth/openid/mobile_login',
};

/** Where a server signs people in through another service. It sends them on to `returnTo`. */
export function loginPage(serverUrl: string, type: SsoType, returnTo: string) {
  const page = new URL(serverUrl + PAGES[type]);
  page.searchParams.set('redirect_to', returnTo);
  return page.href;
}

/** The session that a sign-in page sends back with the person, if it made one. */
export function sessionIn(callback: string) {
  const { searchParams } = new URL(callback);
  const [token, csrfToken] = [searchParams.get('VLAUTHTOKEN'), searchParams.get('VLCSRF')];
  return token && csrfToken ? { token, csrfToken } : undefined;
}
