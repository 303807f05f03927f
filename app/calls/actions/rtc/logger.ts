/**
 * The four log levels share one signature, so one function can serve them all.
 */
type Log = (message: string, ...values: unknown[]) => void;

export interface Logger {
  logDebug: Log;
  logErr: Log;
  logWarn: Log;
  logInfo: Log;
}
