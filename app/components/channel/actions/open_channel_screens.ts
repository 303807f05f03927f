/** Opens the screens about a channel to which its boxes and its header lead. */
import type { ScreenOptions } from '@platform/navigation/screen_options';
import { Screens } from '@/constants';
import type { Theme } from '@/constants/preferences';
import { dismissBottomSheet, goToScreen, showModal } from '@/navigation/navigation';
import { closeButton } from '@/navigation/navigation_options';
import type { ScreenName } from '@/navigation/screen_props';
import { changeOpacity } from '@/utils/theme/color';

export function openChannelInfo(theme: Theme, title: string, channelId: string) {
  const closeButtonId = 'close-channel-info';
  const leftButtons = [closeButton(closeButtonId, theme.sidebarHeaderTextColor)];
  return showModal(Screens.CHANNEL_INFO, title, {
    passProps: { channelId, closeButtonId },
    options: { topBar: { leftButtons } },
  });
}

/** Opens a screen from a box: pushes it within a modal, and otherwise closes the sheet and opens a modal. */
export async function openFromBox<Name extends ScreenName>(
  inModal: boolean,
  ...screen: Parameters<typeof showModal<Name>>
) {
  if (!inModal) await dismissBottomSheet();
  await (inModal ? goToScreen : showModal)(...screen);
}

export const CLOSE_ADD_MEMBERS = 'close-add-member';

/** The options of the header on the screen that adds members. */
export function getHeaderOptions(
  theme: Theme,
  displayName: string,
  { inModal = false }: { inModal?: boolean } = {},
): ScreenOptions {
  const color = theme.sidebarHeaderTextColor;
  const leaving = inModal ? { backButton: { color } } : { leftButtons: [closeButton(CLOSE_ADD_MEMBERS, color)] };
  return { topBar: { subtitle: channelSubtitle(theme, displayName), ...leaving } };
}

/** The subtitle that names the channel in a screen's header. */
export const channelSubtitle = ({ sidebarHeaderTextColor }: Theme, displayName: string) => ({
  text: displayName,
  color: changeOpacity(sidebarHeaderTextColor, 0.72),
});
