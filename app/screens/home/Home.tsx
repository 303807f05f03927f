import { useHardwareKeyboardEvents } from '@platform/device/hardware_keys';
import { lazyView } from '@platform/navigation/lazy_view';
import { type Tab, Tabs } from '@platform/navigation/Tabs';
import { Suspense, useEffect, useState } from 'react';
import { useIntl } from 'react-intl';
import { View } from 'react-native';
import { initializeSecurityManager } from '@/actions/remote/server';
import { FloatingCallContainer } from '@/calls/views';
import { LateSpinner } from '@/components/LateSpinner';
import { Screens } from '@/constants';
import { BOTTOM_TAB_HEIGHT } from '@/constants/view';
import { useSafeAreaInsets } from '@/hooks/device';
import { useInterruptedForms } from '@/hooks/use_unsaved_form';
import { t } from '@/i18n/messages';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import type { LaunchOptions } from '@/navigation/launch_options';
import { findChannels } from '@/navigation/navigation';
import { NavigationStoreSingleton } from '@/navigation/navigation_store';
import { useTheme } from '@/theme/theme_context';
import { ChannelList } from './channel_list/ChannelList';
import { ServerVersion } from './ServerVersion';
import { TabBar } from './tab_bar/TabBar';
import { useHomeAlerts } from './use_home_alerts';
import { useLaunchLink } from './use_launch_link';
import { useTimezoneUpdates } from './use_timezone_updates';

const AccountScreen = lazyView(async () => (await import('./account/Account')).AccountScreen);
const Search = lazyView(async () => (await import('./search/Search')).Search);
const RecentMentionsScreen = lazyView(
  async () => (await import('./recent_mentions/RecentMentions')).RecentMentionsScreen,
);
const SavedMessages = lazyView(async () => (await import('./saved_messages/SavedMessages')).SavedMessages);

const LAZY_TABS = [
  {
    name: Screens.SEARCH,
    title: { id: t('screen.search.title'), defaultMessage: 'Search' },
    testID: 'tab_bar.search.tab',
    content: <Search />,
  },
  {
    name: Screens.MENTIONS,
    title: { id: t('screen.mentions.title'), defaultMessage: 'Recent Mentions' },
    testID: 'tab_bar.mentions.tab',
    content: <RecentMentionsScreen />,
  },
  {
    name: Screens.SAVED_MESSAGES,
    title: { id: t('screen.saved_messages.title'), defaultMessage: 'Saved Messages' },
    testID: 'tab_bar.saved_messages.tab',
    content: <SavedMessages />,
  },
  {
    name: Screens.ACCOUNT,
    title: { id: t('account.tab'), defaultMessage: 'Account' },
    testID: 'tab_bar.account.tab',
    content: <AccountScreen />,
  },
];

interface Props extends LaunchOptions {
  componentId: string;
}

/** The root screen for a signed-in server, with the tabs. It is mounted again when another server becomes active. */
export function Home({ componentId, ...launch }: Props) {
  const tabs = useTabs(launch);
  const { bottom } = useSafeAreaInsets();
  useHomeAlerts();
  useInterruptedForms();
  useLaunchLink(componentId, launch);
  useTimezoneUpdates();
  useFindChannelsKey();
  useEffect(() => void initializeSecurityManager(), []);
  return (
    <View
      nativeID={SecurityManagerSingleton.getShieldScreenId(Screens.HOME, { force: true })}
      style={{ flex: 1, paddingBottom: BOTTOM_TAB_HEIGHT + bottom }}
    >
      <Tabs tabs={tabs} renderBar={(bar) => <TabBar {...bar} />} />
      <ServerVersion />
    </View>
  );
}

function useTabs(launch: LaunchOptions): Tab[] {
  const { formatMessage } = useIntl();
  const [{ launchType, coldStart }] = useState(launch); // kept, since `useLaunchLink` resets them
  const home: Tab = {
    name: Screens.HOME,
    options: {
      tabBarAccessibilityLabel: formatMessage({ id: t('home.tab'), defaultMessage: 'Home' }),
      tabBarButtonTestID: 'tab_bar.home.tab',
    },
    render: () => <ChannelList launchType={launchType} coldStart={coldStart} />,
  };
  const others = LAZY_TABS.map(({ name, title, testID, content }) => ({
    name,
    options: { tabBarAccessibilityLabel: formatMessage(title), tabBarButtonTestID: testID },
    render: () => (
      <>
        <Suspense fallback={<LateSpinner color="sidebarText" />}>{content}</Suspense>
        <FloatingCallContainer />
      </>
    ),
  }));
  return [home, ...others];
}

function useFindChannelsKey() {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  useHardwareKeyboardEvents({
    onFindChannels: () => {
      if (NavigationStoreSingleton.getScreensInStack().includes(Screens.FIND_CHANNELS)) return;
      void findChannels(formatMessage({ id: t('find_channels.title'), defaultMessage: 'Find Channels' }), theme);
    },
  });
}
