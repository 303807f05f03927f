/**
 * Names the folder of the database files, and the lock and the channel by which windows pass the files on. Only one
 * window has them at a time.
 */
export const NAME = 'databases';

/** The name of the lock that a window holds while it is in a call. The call would end if the window lost the files. */
export const IN_CALL = 'in a call';

/** Takes the files from the window that has them, even if that window is in a call. */
export const takeFiles = (): void => new BroadcastChannel(NAME).postMessage('release');

/** Holds the lock `IN_CALL`. Gives the function that releases it. */
export function holdFiles(): () => void {
  let letGo = () => {};
  const released = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  void navigator.locks?.request(IN_CALL, () => released);
  return letGo;
}
