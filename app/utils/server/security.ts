import { Cookies } from '@platform/http/cookies';

/** The token that a server wants back with every change, as its cookie holds it. */
export const getCSRFFromCookie = async (serverUrl: string) => (await Cookies.get(serverUrl)).VLCSRF;

/** Names a server's files on the device, so the same text must give the same name for ever. */
export const urlSafeBase64Encode = (text: string) => btoa(asBytes(text)).replaceAll('+', '-').replaceAll('/', '_');

/** Letters beyond Latin-1, which no server's address has, become their UTF-8 bytes. */
const asBytes = (text: string) =>
  /^[\0-\xff]*$/.test(text) ? text : String.fromCharCode(...new TextEncoder().encode(text));
