/*
 * Lists the actions behind the plus button and opens the screen of the one pressed. `PlusMenuList`
 * picks the rows by right, and each row looks up its icon, texts and screen in `ACTIONS`. A press
 * first closes the bottom sheet and then shows the screen as a modal. The separator's height is
 * shared with `PlusButton`, which needs it to size the sheet.
 */
import { useIntl } from 'react-intl';
import { View } from 'react-native';
import { SlideUpPanelItem } from '@/components/sheet/SlideUpPanelItem';
import { Screens } from '@/constants';
import type { GlyphName } from '@/constants/glyphs';
import { t } from '@/i18n/messages';
import { dismissBottomSheet, showModal } from '@/navigation/navigation';
import type { ScreenFor } from '@/navigation/screen_props';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';
import { getImageSourceSync } from '@/utils/theme/icon_font';

/** What the user may do in the current team. */
export interface PlusMenuProps {
  /**
   * True if the user may create public or private channels; one of the two is enough.
   */
  canCreateChannels: boolean;
  canJoinChannels: boolean;
  /**
   * Takes both the permission to add people to the team and a server that is open.
   */
  canInvitePeople: boolean;
}

const MARGIN = 8;
/**
 * The margin above and below plus the line itself: 2 * 8 + 1 = 17. The 1 must match the `height`
 * in the style sheet at the end, or the bottom sheet gets the wrong size.
 */
export const SEPARATOR_HEIGHT = 2 * MARGIN + 1;

/** The rows of the menu. Writing a direct message is always offered. */
export const PlusMenuList = ({ canCreateChannels, canJoinChannels, canInvitePeople }: PlusMenuProps) => (
  <>
    {canJoinChannels && <PlusMenuItem pickerAction="browseChannels" />}
    {canCreateChannels && <PlusMenuItem pickerAction="createNewChannel" />}
    <PlusMenuItem pickerAction="openDirectMessage" />
    {canInvitePeople && (
      <>
        <PlusMenuSeparator />
        <PlusMenuItem pickerAction="invitePeopleToTeam" />
      </>
    )}
  </>
);

interface Action {
  icon: GlyphName;
  /**
   * The label of the row. It may differ from `title`, which heads the opened screen: "Create New
   * Channel" leads to "New channel".
   */
  text: { id: string; defaultMessage: string };
  screen: ScreenFor;
  title: { id: string; defaultMessage: string };
  /** Whether the screen expects the close button as a property, to put it into its top bar itself. */
  takesCloseButton?: boolean;
}

/**
 * `satisfies` checks each entry against `Action` but keeps the exact keys, so that `pickerAction`
 * accepts just these names.
 */
const ACTIONS = {
  browseChannels: {
    icon: 'globe',
    text: { id: t('plus_menu.browse_channels.title'), defaultMessage: 'Browse Channels' },
    screen: Screens.BROWSE_CHANNELS,
    title: { id: t('browse_channels.title'), defaultMessage: 'Browse channels' },
    takesCloseButton: true,
  },
  createNewChannel: {
    icon: 'plus',
    text: { id: t('plus_menu.create_new_channel.title'), defaultMessage: 'Create New Channel' },
    screen: Screens.CREATE_OR_EDIT_CHANNEL,
    title: { id: t('mobile.create_channel.title'), defaultMessage: 'New channel' },
  },
  openDirectMessage: {
    icon: 'account-outline',
    text: { id: t('plus_menu.open_direct_message.title'), defaultMessage: 'Open a Direct Message' },
    screen: Screens.CREATE_DIRECT_MESSAGE,
    title: { id: t('create_direct_message.title'), defaultMessage: 'Create Direct Message' },
    takesCloseButton: true,
  },
  invitePeopleToTeam: {
    icon: 'account-plus-outline',
    text: { id: t('plus_menu.invite_people_to_team.title'), defaultMessage: 'Invite people to the team' },
    screen: Screens.INVITE,
    title: { id: t('invite.title'), defaultMessage: 'Invite' },
  },
} satisfies Record<string, Action>;

function PlusMenuItem({ pickerAction }: { pickerAction: keyof typeof ACTIONS }) {
  const { formatMessage } = useIntl();
  const { sidebarHeaderTextColor } = useTheme();
  // The annotation widens the entry to `Action`. Without it, `takesCloseButton` couldn't be read,
  // as some entries don't have it.
  const { icon, text, screen, title, takesCloseButton }: Action = ACTIONS[pickerAction];
  const open = async () => {
    // The sheet has to be gone before the modal is shown. If closing it fails, no modal is opened.
    await dismissBottomSheet();
    // The icon is made at the time of the press and just for screens that ask for it; the others
    // get no extra properties.
    const props = takesCloseButton ? { closeButton: getImageSourceSync('close', 24, sidebarHeaderTextColor) } : {};
    await showModal(screen, formatMessage(title), { passProps: props });
  };
  return (
    <SlideUpPanelItem
      leftIcon={icon}
      text={formatMessage(text)}
      onPress={open}
      testID={`plus_menu_item.${pickerAction}`}
    />
  );
}

function PlusMenuSeparator() {
  return <View role="separator" style={getStyleSheet(useTheme()).separator} />;
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  separator: { backgroundColor: changeOpacity(centerChannelColor, 0.08), height: 1, marginVertical: MARGIN },
}));
