import { useState } from 'react';
import { useIntl } from 'react-intl';
import { Keyboard, View } from 'react-native';
import { take } from 'rxjs';
import { setGlobalThreadsTab } from '@/actions/remote/system';
import { NavHeader } from '@/components/header/NavHeader';
import { OtherMentionsBadge } from '@/components/header/OtherMentionsBadge';
import { RoundedHeaderContext } from '@/components/header/RoundedHeaderContext';
import { Screens } from '@/constants';
import { type GlobalThreadsTab, observeCurrentTeamId, observeGlobalThreadsTab } from '@/database/queries/system';
import { useIsTablet, useSafeAreaInsets } from '@/hooks/device';
import { useDefaultHeaderHeight } from '@/hooks/header_height';
import { useServerUrl } from '@/hooks/server_context';
import { useTeamSwitch } from '@/hooks/use_switch';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { popTopScreen } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import { ThreadsList } from './ThreadsList';

interface Props {
  componentId: string;
  teamId: string;
  globalThreadsTab: GlobalThreadsTab;
}

function GlobalThreadsView({ componentId, teamId, globalThreadsTab }: Props) {
  const { formatMessage } = useIntl();
  const serverUrl = useServerUrl();
  const isTablet = useIsTablet();
  const isSwitchingTeam = useTeamSwitch();
  const { left, right } = useSafeAreaInsets();
  const [tab, setTab] = useState(globalThreadsTab);

  function chooseTab(chosen: GlobalThreadsTab) {
    setTab(chosen);
    void setGlobalThreadsTab(serverUrl, chosen);
  }

  function goBack() {
    Keyboard.dismiss();
    void popTopScreen(componentId);
  }

  return (
    <View
      nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)}
      style={{ backgroundColor: useTheme().centerChannelBg, flex: 1, marginLeft: left, marginRight: right }}
    >
      <NavHeader
        title={formatMessage({ id: t('threads'), defaultMessage: 'Threads' })}
        showBackButton={!isTablet}
        onBackPress={goBack}
        leftComponent={isTablet ? undefined : <OtherMentionsBadge channelId={Screens.GLOBAL_THREADS} />}
      />
      <View style={{ flex: 1, marginTop: useDefaultHeaderHeight() }}>
        <RoundedHeaderContext />
        {!isSwitchingTeam && <ThreadsList key={teamId} teamId={teamId} tab={tab} setTab={chooseTab} />}
      </View>
    </View>
  );
}

/** The threads that the user follows in the current team. */
export const GlobalThreads = withObservables([], ({ database }) => ({
  teamId: observeCurrentTeamId(database),
  globalThreadsTab: observeGlobalThreadsTab(database).pipe(take(1)),
}))(GlobalThreadsView);
