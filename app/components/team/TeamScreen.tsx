/*
 * Puts a header above the children and adapts both to the device: a back button, a mentions badge
 * and the floating call container appear only when it isn't a tablet, while on a tablet the outer
 * view becomes a labelled group that code can focus. The children are left out while the team is
 * being switched and are keyed by `teamId`, so their state never passes from one team to another.
 * Two hooks share the `pane` ref to move the focus there.
 */
import { afterPaint } from '@platform/device/after_paint';
import { isOpenedByEnter } from '@platform/react_native/key_focus';
import { Fragment, type ReactNode, type RefObject, useEffect, useRef } from 'react';
import { Keyboard, View, type ViewInstance } from 'react-native';
import { FloatingCallContainer } from '@/calls/views';
import { NavHeader } from '@/components/header/NavHeader';
import { OtherMentionsBadge } from '@/components/header/OtherMentionsBadge';
import { RoundedHeaderContext } from '@/components/header/RoundedHeaderContext';
import { Navigation } from '@/constants';
import { useIsTablet, useSafeAreaInsets } from '@/hooks/device';
import { useDefaultHeaderHeight } from '@/hooks/header_height';
import { useFocusAfterEnter } from '@/hooks/use_focus_after_enter';
import { useTeamSwitch } from '@/hooks/use_switch';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { popTopScreen } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import { DeviceEvents } from '@/utils/device_events';

interface Props {
  componentId: string;
  /** The name of the screen. */
  name: string;
  title: string;
  teamId: string;
  /** Are mounted anew for another team. */
  children: ReactNode;
}

/** The frame of a screen with a list about the whole team. On a tablet it takes the place of a channel. */
export function TeamScreen({ componentId, name, title, teamId, children }: Props) {
  const isTablet = useIsTablet();
  const isSwitchingTeam = useTeamSwitch();
  const { left, right } = useSafeAreaInsets();
  // Is attached only on a tablet; elsewhere it stays null. The view's `tabIndex` of -1 lets it
  // take the focus from code without becoming a stop for the Tab key.
  const pane = useRef<ViewInstance>(null);
  useFocusAfterEnter(pane);
  useFocusWhenOpenedAnew(pane, name);

  // Reached through the header's back button, which a tablet doesn't show.
  function goBack() {
    Keyboard.dismiss();
    void popTopScreen(componentId);
  }

  return (
    <View
      {...(isTablet && { ref: pane, role: 'group', 'aria-label': title, tabIndex: -1 })}
      nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}
      style={{
        backgroundColor: useTheme().centerChannelBg,
        flex: 1,
        marginLeft: left,
        marginRight: right,
        outlineStyle: 'none',
      }}
    >
      <NavHeader
        title={title}
        showBackButton={!isTablet}
        onBackPress={goBack}
        leftComponent={isTablet ? undefined : <OtherMentionsBadge channelId={name} />}
      />
      <View style={{ flex: 1, marginTop: useDefaultHeaderHeight() }}>
        {!isTablet && <FloatingCallContainer />}
        <View style={{ flex: 1 }}>
          <RoundedHeaderContext />
          {!isSwitchingTeam && <Fragment key={teamId}>{children}</Fragment>}
        </View>
      </View>
    </View>
  );
}

/** On a tablet it stays when it is asked for again, as from another tab. */
function useFocusWhenOpenedAnew(pane: RefObject<ViewInstance | null>, name: string) {
  useEffect(() => {
    const focus = async (wanted?: string) => {
      // The event carries the name of the wanted screen, and other screens may be meant. The focus
      // also stays where it is unless the screen was opened with Enter.
      if (wanted !== name || !isOpenedByEnter()) return;
      await afterPaint(); // until then another tab may lie over it
      // The screen may have gone during the wait, in which case the ref is null.
      pane.current?.focus();
    };
    const subscription = DeviceEvents.addListener(Navigation.NAVIGATION_HOME, focus);
    // Without this, a listener for the old `name` would stay behind after each change or unmount.
    return () => subscription.remove();
  }, [pane, name]);
}
