// A device with a lock, for tests of what asks for it.

import { EmmModule } from '@platform/device/emm_module';
import { navigationView } from '@platform/navigation/navigation';
import { alertQueue } from '@platform/react_native/alert';
import { afterEach, beforeEach, vi } from 'vitest';

const shownAlert = () => alertQueue.first(navigationView.display().locks.length > 0);

/** Makes a device for one test. It has a lock, which its owner opens, and the clock stands still. */
export function openTestDevice() {
  const device = {
    isSecured: true,
    isOwner: true,
    authenticate: vi.spyOn(EmmModule, 'authenticate'),
    blur: vi.spyOn(EmmModule, 'enableBlurScreen'),
    exitApp: vi.spyOn(EmmModule, 'exitApp'),

    /** The alert on screen, as "Title [Button, Button]". */
    alert() {
      const { title, buttons } = shownAlert() ?? {};
      return title && `${title} [${buttons?.map(({ text }) => text).join(', ')}]`;
    },

    async press(label: string) {
      const alert = shownAlert();
      const button = alert?.buttons.find(({ text }) => text === label);
      if (!alert || !button) throw new Error(`There is no button "${label}"`);
      alertQueue.answer(alert, button);
      await vi.advanceTimersByTimeAsync(0);
    },
  };

  beforeEach(() => {
    vi.useFakeTimers();
    Object.assign(device, { isSecured: true, isOwner: true });
    vi.spyOn(EmmModule, 'isDeviceSecured').mockImplementation(async () => device.isSecured);
    vi.spyOn(EmmModule, 'coverWhile').mockImplementation(async (work) => void (await work));
    device.authenticate.mockReset().mockImplementation(async () => device.isOwner);
    device.blur.mockReset();
    device.exitApp.mockReset();
  });

  afterEach(() => {
    alertQueue.reset();
    vi.useRealTimers();
  });

  return device;
}
