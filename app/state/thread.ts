let currentThreadId = '';
let enablingCRT = false;

export const threadState = {
  /** The root post of the thread on screen; "" for none. */
  getCurrentThreadId: (): string => currentThreadId,
  setCurrentThreadId(rootId: string): void {
    currentThreadId = rootId;
  },

  /** Whether collapsed threads are being switched on or off. */
  isEnablingCRT: (): boolean => enablingCRT,
  setEnablingCRT(value: boolean): void {
    enablingCRT = value;
  },
};

export function resetThreadState(): void {
  currentThreadId = '';
  enablingCRT = false;
}
