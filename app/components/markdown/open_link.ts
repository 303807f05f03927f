import type { IntlShape } from 'react-intl';
import { handleDeepLink } from '@/actions/remote/deep_link';
import { matchDeepLink } from '@/navigation/deep_link';
import { openLinkOrAlert } from '@/utils/url/open_link';
import { normalizeProtocol, withServer } from '@/utils/url/url';

/** Opens a link of a message. If it leads to a chat server, it is opened in the app. */
export async function openLink(
  href: string,
  serverUrl: string,
  { siteUrl, intl }: { siteUrl: string | undefined; intl: IntlShape },
) {
  const url = normalizeProtocol(href);
  if (!url) return;
  const inApp = matchDeepLink(url, serverUrl, siteUrl);
  if (inApp?.url && !(await handleDeepLink(inApp.url, { intl })).error) return;
  openLinkOrAlert(intl, inApp?.url ?? withServer(url, serverUrl));
}
