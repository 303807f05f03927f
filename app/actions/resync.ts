import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { isErrorWithStatusCode, isErrorWithUrl } from '@/utils/server/client_error';

const TIMEOUT = 408;
const TOO_MANY_REQUESTS = 429;

/**
 * For an action without which the store stays untrue, and of whose failure nobody is told. When its request fails and
 * may succeed another time, everything is loaded anew after a pause.
 */
export async function orResync<Result>(serverUrl: string, action: Result | Promise<Result>): Promise<Result> {
  const result = await action;
  const { error }: { error?: unknown } = Object(result);
  if (isErrorWithUrl(error) && !isRefusal(error)) WebsocketManagerSingleton.resync(serverUrl);
  return result;
}

/** Whether the server has said no, and would say so again. */
export function isRefusal(error: unknown): boolean {
  const status = isErrorWithStatusCode(error) ? error.status_code : 0;
  return status >= 400 && status < 500 && status !== TIMEOUT && status !== TOO_MANY_REQUESTS;
}
