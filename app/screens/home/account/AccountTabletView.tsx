/*
 * Decides where a form opened from the account tab appears: in a pane beside it on a tablet, else
 * in a modal. `openBesideAccount` and `AccountTabletView` share nothing but a device event, so the
 * pane must be mounted to hear it. `Pane` then draws the chosen screen and, when it goes away,
 * gives the focus back to where it was.
 */
import { screenComponent } from '@platform/navigation/screen_registry';
import { useTab } from '@platform/navigation/Tabs';
import { focusedPlace, returnFocus } from '@platform/navigation/use_returning_focus';
import { Suspense, useEffect, useEffectEvent, useState } from 'react';
import { Events, Screens } from '@/constants';
import { PaneTitleContext } from '@/hooks/use_unsaved_form';
import { showModal } from '@/navigation/navigation';
import { isTablet } from '@/utils/device';
import { DeviceEvents } from '@/utils/device_events';

/**
 * An event with a name outside this list empties the pane, since `find` then gives undefined.
 */
const PANES = [Screens.CUSTOM_STATUS, Screens.EDIT_PROFILE] as const;

/** On a phone as a modal with that title. */
export function openBesideAccount(screen: (typeof PANES)[number], title: string): void {
  if (isTablet()) DeviceEvents.emit(Events.ACCOUNT_SELECT_TABLET_VIEW, screen, title);
  else void showModal(screen, title);
}

/** The pane beside the account tab, for the screen that was opened there. */
export function AccountTabletView() {
  const { isFocused } = useTab();
  const [{ screen, title }, select] = useState({ screen: '', title: '' });
  const pane = PANES.find((name) => name === screen);
  useEffect(() => {
    const show = (name: string, heading = '') => select({ screen: name, title: heading });
    const subscription = DeviceEvents.addListener(Events.ACCOUNT_SELECT_TABLET_VIEW, show);
    return () => subscription.remove();
  }, []);

  // A window that becomes narrow has no room for the pane. Its form keeps what was entered.
  const moveToModal = useEffectEvent(() => {
    // `isTablet()` is asked at the moment of unmounting: if the window is still wide, the tab went
    // away for another reason and no modal may open. Nor may one appear while another tab is in
    // front.
    if (!isTablet() && isFocused && pane) void showModal(pane, title);
  });
  // The empty list makes the cleanup run at unmounting only. Through the effect event it still
  // sees the latest pane and title, not those of the first render.
  useEffect(() => () => moveToModal(), []);
  // The key mounts a new `Pane` for another screen, as the component and the opener are taken only
  // once per mount.
  return pane && <Pane key={pane} name={pane} title={title} />;
}

function Pane({ name, title }: { name: string; title: string }) {
  // Kept in state so that each render uses the same component. A different one would be mounted
  // afresh and lose what was entered.
  const [Screen] = useState(() => screenComponent(name));
  const props = { componentId: name, isTablet: true };
  // Read in the first render, before the opened screen can move the focus to itself.
  const [opener] = useState(focusedPlace);
  useEffect(
    () => () => {
      // True if the focus fell back to the body, which contains the opener, or is on the opener
      // already. If the user has moved on to some other element, it stays there.
      const isFocusFree = document.activeElement?.contains(opener?.element ?? null);
      if (opener && isFocusFree) returnFocus(opener);
    },
    [opener],
  );
  return (
    <Suspense>
      <PaneTitleContext value={title}>
        <Screen {...props} />
      </PaneTitleContext>
    </Suspense>
  );
}
