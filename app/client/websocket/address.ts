import { logWarning } from '@/utils/log';

/** A configured address that is none gives way to the server's own. */
export function chooseAddress(configured: string | undefined, serverUrl: string) {
  if (!configured) return serverUrl;
  if (/^(https?|wss?):\/\//.test(configured) && URL.canParse(configured)) return configured;
  logWarning(`websocket failed to parse origin from ${configured}`);
  return serverUrl;
}
