import { BuildConfig } from './build_config';

/** A sign-in page returns to the app by a link that begins with one of these schemes. */
export const REDIRECT_URL_SCHEME = BuildConfig.AuthUrlScheme;
export const REDIRECT_URL_SCHEME_DEV = BuildConfig.AuthUrlSchemeDev;

export const Sso = {
  SAML: 'SAML',
  GITLAB: 'GITLAB',
  GOOGLE: 'GOOGLE',
  OFFICE365: 'OFFICE365',
  OPENID: 'OPENID',
  REDIRECT_URL_SCHEME,
  REDIRECT_URL_SCHEME_DEV,
} as const;
