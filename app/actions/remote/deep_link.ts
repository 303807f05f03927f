import type { IntlShape } from 'react-intl';
import { DeepLink, Launch } from '@/constants';
import { t } from '@/i18n/messages';
import type { LaunchOptions, ParsedDeepLink } from '@/navigation/launch_options';
import { alertErrorWithFallback } from '@/utils/alerts';

/** `asServer` takes the address of a server for a link too. */
export function parseDeepLink(url: string, _asServer = false): ParsedDeepLink {
  return { type: DeepLink.Invalid, url };
}

/** Opens what a link leads to. `location` is for the log. */
export async function handleDeepLink(
  url: string,
  _intl?: IntlShape,
  _location?: string,
  asServer = false,
): Promise<{ error: boolean }> {
  return { error: parseDeepLink(url, asServer).type === DeepLink.Invalid };
}

export function getLaunchPropsFromDeepLink(url: string, coldStart = false): LaunchOptions {
  const extra = parseDeepLink(url, coldStart);
  const isInvalid = extra.type === DeepLink.Invalid;
  return { launchType: Launch.DeepLink, coldStart, extra, ...(isInvalid && { launchError: true }) };
}

export const alertInvalidDeepLink = (intl: IntlShape) =>
  alertErrorWithFallback(intl, undefined, {
    id: t('mobile.deep_link.invalid'),
    defaultMessage: 'This link you are trying to open is invalid.',
  });
