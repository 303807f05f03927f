import { logWarning } from '@/utils/log';

/** The websocket's address: the configured one, or the server's own when that is missing or no valid URL. */
export function chooseAddress(configured: string | undefined, serverUrl: string) {
  if (!configured) return serverUrl;
  if (/^(https?|wss?):\/\//.test(configured) && URL.canParse(configured)) return configured;
  logWarning(`websocket failed to parse origin from ${configured}`);
  return serverUrl;
}
