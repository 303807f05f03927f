import { type ActionResult, attempt } from '@/actions/attempt';
import { WebsocketManagerSingleton } from '@/managers/websocket_manager';
import { isErrorWithStatusCode, isErrorWithUrl, wasIntercepted } from '@/utils/server/client_error';

const TIMEOUT = 408;
const TOO_MANY_REQUESTS = 429;
const NOT_IMPLEMENTED = 501;

/**
 * Awaits an action without which the store would stay wrong, and of whose failure the user isn't told. If its request
 * failed and may succeed later, starts a resync, which loads everything again after a pause.
 */
export async function orResync<Result>(serverUrl: string, action: Result | Promise<Result>): Promise<Result> {
  const result = await action;
  const { error }: { error?: unknown } = Object(result);
  if (isErrorWithUrl(error) && !isRefusal(error) && !wasIntercepted(error)) WebsocketManagerSingleton.resync(serverUrl);
  return result;
}

/**
 * Runs an action that is part of a load and only reads. While the server has had too many requests, it waits and runs
 * again, so nobody may be waiting for it, nor for a turn that it is in.
 */
export const patiently = <T extends object>(serverUrl: string, action: () => Promise<ActionResult<T>>) =>
  attempt('error on waiting for a server', serverUrl, ({ client }) => client.patience.run(action));

/**
 * Like `orResync`, for an action that only reads. If the server has had too many requests, this action alone runs again,
 * as `patiently` says.
 */
export async function orAgain<T extends object>(serverUrl: string, action: () => Promise<ActionResult<T>>) {
  const result = await action();
  const { error }: { error?: unknown } = result;
  return orResync(serverUrl, isBusy(error) ? patiently(serverUrl, action) : result);
}

/** Whether the server has had too many requests. */
export const isBusy = (error: unknown) => isErrorWithStatusCode(error) && error.status_code === TOO_MANY_REQUESTS;

/** Whether the server has refused a request, and would refuse it again. */
export function isRefusal(error: unknown): boolean {
  const status = isErrorWithStatusCode(error) ? error.status_code : 0;
  if (status === NOT_IMPLEMENTED) return true; // what the server's licence or settings don't include
  return status >= 400 && status < 500 && status !== TIMEOUT && status !== TOO_MANY_REQUESTS;
}
