/**
 * How a finger gets to each screen of a phone; on a tablet too, where that isn't laid out in another way. A step is a
 * part of the name of what to tap. "hold" before it presses long, "swipe" moves it to the left, and "type" fills the
 * field that was tapped last.
 */
import type { Screens } from '@/constants';
import { MAIN_PANES } from '@/constants/screens';

export type Way = readonly string[];

/** Starts the app as on a new device. */
export const FORGET = 'forget all';
/** Loads the page anew, which ends a call and stores a draft. */
export const RELOAD = 'reload';
/** Goes to the list of channels, as ann. Every way begins there, unless its first step is `FORGET`. */
export const HOME = 'home';

/** No tap leads to them: they come by themselves, aren't there in the built app, or are a part of another screen. */
type Untried =
  | ('InAppNotification' | 'SnackBar' | 'GenericOverlay' | 'ReviewApp' | 'ShareFeedback' | 'TermsOfService')
  | ('ComponentLibrary' | 'CreateTeam' | 'Onboarding')
  | 'ThreadFollowButton';
export type ScreenName = Exclude<(typeof Screens)[keyof typeof Screens], Untried>;

const CONNECT = [FORGET, 'Enter Server URL', 'type URL', 'Display Name', 'type Harbour', 'Connect'];
const LOG_IN_AS = (name: string) => [...CONNECT, 'Username', `type ${name}`, 'Password', 'type secret', 'Log In'];

const CHANNEL = ['Workbench'];
const INFO = [...CHANNEL, 'members'];
const EXHIBITS = ['Exhibits'];
const PLUS = ['plus.button'];
const GROUP_INFO = ['find_channels', 'search.input', 'type cleo', 'bob, cleo', 'members'];
const ACCOUNT = ['tab_bar.account'];
const STATUS = [...ACCOUNT, 'custom_status'];
const SETTINGS = [...ACCOUNT, 'settings.option'];
const DISPLAY = [...SETTINGS, 'settings.display'];
const NOTIFICATIONS = [...SETTINGS, 'settings.notification'];
const COMMAND = [...CHANNEL, 'Write to'];
const CALL = [RELOAD, 'Bridge', 'Channel actions', 'join_start_call', 'is talking'];

export const WAYS: Record<ScreenName, Way> = {
  Home: [],
  Search: ['tab_bar.search'],
  Mentions: ['tab_bar.mentions'],
  SavedMessages: ['tab_bar.saved'],
  Account: ACCOUNT,

  Channel: CHANNEL,
  BottomSheet: PLUS,
  ChannelInfo: INFO,
  ChannelNotificationPreferences: [...INFO, 'Mobile Notifications'],
  PinnedMessages: [...INFO, 'Pinned Messages'],
  ChannelFiles: [...INFO, 'Files'],
  ManageChannelMembers: [...INFO, 'Members'],
  ChannelAddMembers: [...INFO, 'Add members'],
  ChannelBookmarkAddOrEdit: [...INFO, 'Add a bookmark', 'Add a link'],
  ConvertGMToChannel: [...GROUP_INFO, 'Convert to'],
  TeamSelectorList: [...GROUP_INFO, 'Convert to', 'Team'],

  Thread: [...CHANNEL, 'Ready'],
  PostOptions: [...CHANNEL, 'hold Ready'],
  EditPost: [...CHANNEL, 'hold Mine', 'Edit'],
  EmojiPicker: [...CHANNEL, 'Add Reaction'],
  Reactions: [...CHANNEL, 'hold :+1:'],
  PostPriorityPicker: [...CHANNEL, 'Message priority'],
  UserProfile: [...CHANNEL, 'post_avatar'],
  Gallery: [...CHANNEL, 'post_avatar', 'View the picture'],
  Code: [...EXHIBITS, 'JavaScript'],
  Latex: [...EXHIBITS, 'LaTeX'],
  Table: [...EXHIBITS, 'Table'],
  Permalink: [...EXHIBITS, '/pl/'],
  AppForm: [...COMMAND, 'type /berth form ', 'Send message'],
  InteractiveDialog: [...COMMAND, 'type /report', 'Send message'],
  IntegrationSelector: ['Repairs', 'Assign to'],

  GlobalThreads: ['threads.button'],
  ThreadOptions: ['threads.button', 'hold thread_item'],
  GlobalDrafts: [...CHANNEL, 'Write to', 'type Ahoy', RELOAD, HOME, 'Drafts'],
  DraftOptions: [...CHANNEL, 'Write to', 'type Ahoy', RELOAD, HOME, 'Drafts', 'hold Ahoy'],

  FindChannels: ['find_channels'],
  BrowseChannels: [...PLUS, 'Browse'],
  CreateOrEditChannel: [...PLUS, 'Create'],
  CreateDirectMessage: [...PLUS, 'Direct Message'],
  Invite: [...PLUS, 'Invite'],
  JoinTeam: ['add_team'],

  EditProfile: [...ACCOUNT, 'your_profile'],
  CustomStatus: STATUS,
  CustomStatusClearAfter: [...STATUS, 'In a meeting', 'Clear After'],
  Settings: SETTINGS,
  SettingsNotification: NOTIFICATIONS,
  SettingsNotificationMention: [...NOTIFICATIONS, 'Mentions'],
  SettingsNotificationPush: [...NOTIFICATIONS, 'Push'],
  SettingsNotificationCall: [...NOTIFICATIONS, 'Call'],
  SettingsNotificationEmail: [...NOTIFICATIONS, 'Email'],
  SettingsNotificationAutoResponder: [...NOTIFICATIONS, 'Automatic'],
  SettingsDisplay: DISPLAY,
  SettingsDisplayTheme: [...DISPLAY, 'Theme'],
  SettingsDisplayClock: [...DISPLAY, 'Clock'],
  SettingsDisplayTimezone: [...DISPLAY, 'Timezone'],
  SettingsDisplayTimezoneSelect: [...DISPLAY, 'Timezone', 'Change timezone'],
  SettingsDisplayCRT: [...DISPLAY, 'Threads'],
  SettingsAdvanced: [...SETTINGS, 'settings.advanced'],
  About: [...SETTINGS, 'settings.about'],

  Call: CALL,
  CallParticipants: [...CALL, 'People'],
  CallHostControls: [...CALL, 'People', 'participants.row bob'],

  EditServer: ['server_icon', 'swipe Harbour', 'Edit'],
  Server: [FORGET],
  Login: CONNECT,
  ForgotPassword: [...CONNECT, 'Forgot'],
  SSO: [...CONNECT, 'Harbour ID'],
  MFA: LOG_IN_AS('mia'),
  SelectTeam: LOG_IN_AS('wes'),
};

const TABS: readonly ScreenName[] = ['Home', 'Search', 'Mentions', 'SavedMessages', 'Account'];
const BESIDE_LIST: readonly ScreenName[] = [...MAIN_PANES, 'EditProfile', 'CustomStatus'];

/** Whether a screen is drawn in the home screen rather than above it. A tablet has room there for more. */
export const isPartOfHome = (screen: ScreenName, isTablet: boolean) =>
  TABS.includes(screen) || (isTablet && BESIDE_LIST.includes(screen));
