let processing = '';
let tapped = false;
/** The push proxy's verification status by server URL. */
const proxyStates = new Map<string, string>();

export const notificationState = {
  /** The identifier of the notification that is being processed; "" for none. */
  getProcessingNotification: (): string => processing,
  setProcessingNotification(identifier: string): void {
    processing = identifier;
  },

  /** Whether a tapped notification is being opened. */
  wasNotificationTapped: (): boolean => tapped,
  setNotificationTapped(value: boolean): void {
    tapped = value;
  },

  getPushProxyVerificationState: (serverUrl: string): string | undefined => proxyStates.get(serverUrl),
  setPushProxyVerificationState(serverUrl: string, state: string): void {
    proxyStates.set(serverUrl, state);
  },
};

export function resetNotificationState(): void {
  processing = '';
  tapped = false;
  proxyStates.clear();
}
