/*
 * Checks when the shared state drops `failure`: picking a channel or a server other than the one
 * in `choice` clears it, while locking and unlocking the same server keeps it.
 */
import { expect, test } from 'vitest';
import {
  getShareExtensionState,
  setShareExtensionChannelId,
  setShareExtensionServerUrl,
  setShareExtensionState,
} from './state';

test('why a share failed shows until it is to go elsewhere, also while its server is locked', () => {
  const failure = new Error('The channel is archived');
  // Sets the failure anew for each step, since an earlier step may have cleared it.
  const shown = (choose: () => void) => {
    setShareExtensionState({ failure });
    choose();
    return getShareExtensionState().failure;
  };
  // Without a server, `setShareExtensionChannelId` does nothing and the failure would stay.
  setShareExtensionServerUrl('https://harbour.example');
  expect(shown(() => setShareExtensionChannelId('boats'))).toBeUndefined();
  expect(shown(() => setShareExtensionServerUrl(undefined))).toBe(failure);
  expect(shown(() => setShareExtensionServerUrl('https://harbour.example'))).toBe(failure);
  expect(shown(() => setShareExtensionServerUrl('https://pier.example'))).toBeUndefined();
});
