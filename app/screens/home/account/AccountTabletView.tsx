import { screenComponent } from '@platform/navigation/screen_registry';
import { focusedPlace, returnFocus } from '@platform/navigation/use_returning_focus';
import { Suspense, useEffect, useState } from 'react';
import { Events, Screens } from '@/constants';
import { showModal } from '@/navigation/navigation';
import { DeviceEvents } from '@/utils/device_events';

const PANES: readonly string[] = [Screens.CUSTOM_STATUS, Screens.EDIT_PROFILE];

/** On a phone as a modal with that title. */
export function openBesideAccount(screen: string, title: string, { isTablet }: { isTablet: boolean }): void {
  if (isTablet) DeviceEvents.emit(Events.ACCOUNT_SELECT_TABLET_VIEW, screen);
  else void showModal(screen, title);
}

/** The pane beside the account tab, for the screen that was opened there. */
export function AccountTabletView() {
  const [selected, select] = useState('');
  useEffect(() => {
    const subscription = DeviceEvents.addListener(Events.ACCOUNT_SELECT_TABLET_VIEW, select);
    return () => subscription.remove();
  }, []);
  return PANES.includes(selected) && <Pane key={selected} name={selected} />;
}

function Pane({ name }: { name: string }) {
  const [Screen] = useState(() => screenComponent(name));
  const props = { componentId: name, isTablet: true };
  const [opener] = useState(focusedPlace);
  useEffect(
    () => () => {
      const isFocusFree = document.activeElement?.contains(opener?.element ?? null);
      if (opener && isFocusFree) returnFocus(opener);
    },
    [opener],
  );
  return (
    <Suspense>
      <Screen {...props} />
    </Suspense>
  );
}
