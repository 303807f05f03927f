import { useHardwareKeyboardEvents } from '@platform/device/hardware_keys';
import { lazyView } from '@platform/navigation/lazy_view';
import { type Tab, Tabs } from '@platform/navigation/Tabs';
import { useKeyboardRoom } from '@platform/navigation/use_keyboard_room';
import { afterSeen } from '@platform/navigation/whole_view';
import { useEffect, useState } from 'react';
import { useIntl } from 'react-intl';
import { View, type ViewProps } from 'react-native';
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

const Waiting = () => <LateSpinner color="sidebarText" />;
const AccountScreen = lazyView(async () => (await import('./account/Account')).AccountScreen, Waiting);
const Search = lazyView(async () => (await import('./search/Search')).Search, Waiting);
const RecentMentionsScreen = lazyView(
  async () => (await import('./recent_mentions/RecentMentions')).RecentMentionsScreen,
  Waiting,
);
const SavedMessages = lazyView(async () => (await import('./saved_messages/SavedMessages')).SavedMessages, Waiting);

/** How long the list is left alone once it shows, in milliseconds. */
const DELAY = 500;

const LAZY_TABS = [
  {
    name: Screens.SEARCH,
    title: { id: t('screen.search.title'), defaultMessage: 'Search' },
    testID: 'tab_bar.search.tab',
    Screen: Search,
  },
  {
    name: Screens.MENTIONS,
    title: { id: t('screen.mentions.title'), defaultMessage: 'Recent Mentions' },
    testID: 'tab_bar.mentions.tab',
    Screen: RecentMentionsScreen,
  },
  {
    name: Screens.SAVED_MESSAGES,
    title: { id: t('screen.saved_messages.title'), defaultMessage: 'Saved Messages' },
    testID: 'tab_bar.saved_messages.tab',
    Screen: SavedMessages,
  },
  {
    name: Screens.ACCOUNT,
    title: { id: t('account.tab'), defaultMessage: 'Account' },
    testID: 'tab_bar.account.tab',
    Screen: AccountScreen,
  },
];

interface Props extends LaunchOptions {
  componentId: string;
}

/** The root screen for a signed-in server, with the tabs. It is mounted again when another server becomes active. */
export function Home({ componentId, ...launch }: Props) {
  const tabs = useTabs(launch);
  useHomeAlerts();
  useInterruptedForms();
  useLaunchLink(componentId, launch);
  useTimezoneUpdates();
  useFindChannelsKey();
  useEffect(() => void initializeSecurityManager(), []);
  useEffect(loadTabsLater, []);
  return (
    <AboveTabBar nativeID={SecurityManagerSingleton.getShieldScreenId(Screens.HOME, { force: true })}>
      <Tabs tabs={tabs} renderBar={(bar) => <TabBar {...bar} />} />
      <ServerVersion />
    </AboveTabBar>
  );
}

/** Leaves room for the tab bar, which hangs below. Where the screen ends above the keyboard, the bar lies behind that. */
function AboveTabBar(props: ViewProps) {
  const { bottom } = useSafeAreaInsets();
  const room = useKeyboardRoom() ? 0 : BOTTOM_TAB_HEIGHT + bottom;
  return <View {...props} style={{ flex: 1, paddingBottom: room }} />;
}

/** Loads the code of the other tabs once the list is there, so that each is drawn at its first press. */
const loadTabsLater = () =>
  afterSeen(DELAY, () => void Promise.allSettled(LAZY_TABS.map(({ Screen }) => Screen.load())));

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
  const others = LAZY_TABS.map(({ name, title, testID, Screen }) => ({
    name,
    options: { tabBarAccessibilityLabel: formatMessage(title), tabBarButtonTestID: testID },
    render: () => (
      <>
        <Screen />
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
