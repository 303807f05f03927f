import { Cookies } from '@platform/http/cookies';

/** The CSRF token from the server's cookie. The server wants it back in every request that changes something. */
export const getCSRFFromCookie = async (serverUrl: string) => (await Cookies.get(serverUrl)).VLCSRF;

/** Names a server's folder on the device, so the result must stay the same in all versions. */
export const urlSafeBase64Encode = (text: string) => btoa(asBytes(text)).replaceAll('+', '-').replaceAll('/', '_');

/** `btoa` only takes characters up to U+00FF. A text with others becomes its UTF-8 bytes. */
const asBytes = (text: string) =>
  /^[\0-\xff]*$/.test(text) ? text : String.fromCharCode(...new TextEncoder().encode(text));
