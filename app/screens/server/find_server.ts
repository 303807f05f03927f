import { ConnectionError, type ConnectionErrorKind, isCertificateError } from '@platform/http/connection_error';
import type { IntlShape } from 'react-intl';
import { doPing } from '@/actions/remote/ping';
import { canReceiveNotifications } from '@/actions/remote/push_proxy';
import { fetchConfig } from '@/actions/remote/system';
import type { ServersModel } from '@/database/models/server';
import { getServerByDisplayName, getServerByIdentifier } from '@/database/queries/app/servers';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { getAllServerCredentials, getServerCredentials } from '@/managers/server_credentials';
import type { ApiClientConfig } from '@/types/config';
import { type CatalogueText, getErrorMessage } from '@/utils/server/client_error';
import { getServerUrlAfterRedirect } from '@/utils/server/redirect';
import { isSameServer, isValidUrl, sanitizeUrl } from '@/utils/url/url';

/** What the user has entered. */
interface Wanted {
  url: string;
  name: string;
}

interface Options {
  intl: IntlShape;
  /** Aborting it stops the search, which then rejects with the signal's reason. */
  signal: AbortSignal;
  /** The timeout of the first request, in milliseconds. */
  timeout?: number;
}

interface Found {
  url: string;
  config: ApiClientConfig;
}

/** The reason why a server can't be added. */
export class Refusal extends Error {
  /** Whether the same would be refused again. */
  readonly isFinal: boolean;

  constructor(
    /** The field that the user has to change. */
    readonly field: keyof Wanted,
    text: string,
    { isFinal = true }: { isFinal?: boolean } = {},
  ) {
    super(text);
    this.isFinal = isFinal;
  }
}

/**
 * Finds the server at the address that the user has entered. Returns undefined if it demands the device's lock and the
 * user doesn't open that, and throws a `Refusal` for every problem that the user can solve.
 */
export async function findServer(wanted: Wanted, { intl, signal, timeout }: Options): Promise<Found | undefined> {
  const refuse = (field: keyof Wanted, error: unknown, { isFinal }: { isFinal?: boolean } = {}) =>
    new Refusal(field, getErrorMessage(error, intl), { isFinal });
  const unlessCancelled = async <Result>(work: Promise<Result>) => {
    const result = await work;
    signal.throwIfAborted();
    return result;
  };

  if (!wanted.url.trim()) throw refuse('url', EMPTY, { isFinal: false });
  if (!isValidUrl(sanitizeUrl(wanted.url))) throw refuse('url', NO_WEB_ADDRESS, { isFinal: false });
  const namesake = await unlessCancelled(findInUse(() => getServerByDisplayName(wanted.name)));
  if (namesake) throw isSameServer(namesake.url, wanted.url) ? refuse('url', CONNECTED) : refuse('name', NAME_TAKEN);

  const { url, error } = await unlessCancelled(followAddress(wanted.url));
  if (!url) {
    const reason = explain(error);
    throw refuse('url', { intl: reason }, { isFinal: !PASSING.includes(reason) });
  }
  const ping = await unlessCancelled(doPing(url, { verifyPushProxy: true, timeoutInterval: timeout }));
  if (ping.error) throw refuse('url', ping.error, { isFinal: false });
  void canReceiveNotifications(url, ping.canReceiveNotifications, intl);
  const { config, error: unreadable } = await unlessCancelled(fetchConfig(url, { fetchOnly: true }));
  if (!config) throw refuse('url', unreadable, { isFinal: false });
  const { DiagnosticId, MobileEnableBiometrics, SiteName } = config;
  if (!DiagnosticId) throw refuse('url', NO_DIAGNOSTIC_ID, { isFinal: false });
  const isLocked = MobileEnableBiometrics === 'true';
  if (isLocked && !(await unlessCancelled(SecurityManagerSingleton.authenticateWithBiometrics(url, SiteName)))) {
    return undefined;
  }
  if (await unlessCancelled(findInUse(() => getServerByIdentifier(DiagnosticId)))) throw refuse('url', CONNECTED);
  return { url, config };
}

/** Finds a server that the user is signed in to. It stays in the list after the session has ended. */
async function findInUse(find: () => Promise<ServersModel | undefined>) {
  if (!(await getAllServerCredentials()).length) return undefined; // a first visit doesn't wait for the database
  const server = await find();
  return server?.lastActiveAt && (await getServerCredentials(server.url)) ? server : undefined;
}

/**
 * Follows the redirects of the address, first over https. Only if the user didn't type "https", it also tries http. When
 * both fail, a wrong certificate says more than the error over http.
 */
async function followAddress(typed: string) {
  const found = await getServerUrlAfterRedirect(typed);
  if (found.url || /^\s*https:/i.test(typed)) return found;
  const open = await getServerUrlAfterRedirect(typed, { useHttp: true });
  return !open.url && isCertificateError(found.error) ? found : open;
}

function explain(error: unknown): CatalogueText {
  if (isCertificateError(error)) return CERTIFICATE;
  return (error instanceof ConnectionError && REASONS[error.kind]) || UNREACHABLE;
}

const EMPTY = { intl: { id: t('mobile.server_url.empty'), defaultMessage: 'Please enter a valid server URL' } };
const NO_WEB_ADDRESS = {
  intl: { id: t('mobile.server_url.invalid_format'), defaultMessage: 'URL must start with http:// or https://' },
};
const NAME_TAKEN = {
  intl: { id: t('mobile.server_name.exists'), defaultMessage: 'You are using this name for another server.' },
};
const CONNECTED = {
  intl: { id: t('mobile.server_identifier.exists'), defaultMessage: 'You are already connected to this server.' },
};
const NO_DIAGNOSTIC_ID = {
  intl: {
    id: t('mobile.diagnostic_id.empty'),
    defaultMessage:
      'A DiagnosticId value is missing for this server. Contact your system admin to review this value and restart the server.',
  },
};

const UNREACHABLE = { id: t('mobile.server_ping_failed'), defaultMessage: 'Cannot connect to the server.' };
const CERTIFICATE = { id: t('server.invalid.certificate.title'), defaultMessage: 'Invalid SSL certificate' };
const NO_INTERNET = { id: t('connection_banner.not_connected'), defaultMessage: 'No internet connection' };
/** These may be over at the next try: nothing need be wrong with the address. */
const PASSING: readonly CatalogueText[] = [UNREACHABLE, NO_INTERNET];
const REASONS: Partial<Record<ConnectionErrorKind, CatalogueText>> = {
  dns: {
    id: t('apps.error.network.no_server'),
    defaultMessage: 'Can’t find this server. Check spelling and URL format.',
  },
  forbidden: {
    id: t('mobile.server_url.forbidden'),
    defaultMessage: 'This app isn’t allowed to connect to this server.',
  },
  host: NO_INTERNET,
  offline: NO_INTERNET,
  tls: {
    id: t('mobile.server_url.insecure'),
    defaultMessage: 'A secure connection to this server isn’t possible.',
  },
};
