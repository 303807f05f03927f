/** The only parts of a path that are logged: words of the API. Any other part may be an id, a name or a token. */
const API_WORDS = new Set(
  [
    'api v4 users teams scheme name members channels posts reactions commands files preferences hooks incoming outgoing',
    'oauth apps emoji brand image data_retention jobs plugins roles system timezones schemes redirect_location patch mfa',
    'password reset send active verify terms_of_service login logout ids usernames me username email default sessions',
    'revoke all device status search switch authorized authorize deauthorize tokens disable enable exists unread invite',
    'batch stats import schemeRoles direct group convert view search_autocomplete thread info flagged pinned pin unpin',
    'opengraph actions thumbnail preview link delete logs ping config client websocket webrtc token regen_token',
    'autocomplete execute regen_secret policy type cancel reload environment s3_test file caches invalidate database',
    'recycle compliance reports cluster ldap test sync saml certificate public private idp elasticsearch purge_indexes',
    'analytics old webapp fake',
  ].flatMap((line) => line.split(' ')),
);

export const FILTERED = '<filtered>';

/** The path of a request after `baseUrl`, without ids, names and the query, for logs and error texts. */
export function cleanUrlForLogging(baseUrl: string, url: string) {
  const route = url.slice(baseUrl.length);
  const queryStart = route.indexOf('?');
  const path = queryStart < 0 ? route : route.slice(0, queryStart);
  const words = path.split('/').map((word) => (!word || API_WORDS.has(word) ? word : FILTERED));
  return words.join('/') + (queryStart < 0 ? '' : `?${FILTERED}`);
}
