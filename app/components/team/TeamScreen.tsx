import { Fragment, type ReactNode, useRef } from 'react';
import { Keyboard, View, type ViewInstance } from 'react-native';
import { FloatingCallContainer } from '@/calls/views';
import { NavHeader } from '@/components/header/NavHeader';
import { OtherMentionsBadge } from '@/components/header/OtherMentionsBadge';
import { RoundedHeaderContext } from '@/components/header/RoundedHeaderContext';
import { useIsTablet, useSafeAreaInsets } from '@/hooks/device';
import { useDefaultHeaderHeight } from '@/hooks/header_height';
import { useFocusAfterEnter } from '@/hooks/use_focus_after_enter';
import { useTeamSwitch } from '@/hooks/use_switch';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { popTopScreen } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';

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
  const pane = useRef<ViewInstance>(null);
  useFocusAfterEnter(pane);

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
