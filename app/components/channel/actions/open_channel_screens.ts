/** The screens about a channel that its boxes and its header open. */
import type { ScreenOptions } from '@platform/navigation/screen_options';
import { Screens } from '@/constants';
import type { Theme } from '@/constants/preferences';
import { dismissBottomSheet, goToScreen, showModal } from '@/navigation/navigation';
import { closeButton } from '@/navigation/navigation_options';
import { changeOpacity } from '@/utils/theme/color';

export function openChannelInfo(theme: Theme, title: string, channelId: string) {
  const closeButtonId = 'close-channel-info';
  const leftButtons = [closeButton(closeButtonId, theme.sidebarHeaderTextColor)];
  return showModal(Screens.CHANNEL_INFO, title, {
    passProps: { channelId, closeButtonId },
    options: { topBar: { leftButtons } },
  });
}

/** Within a modal the screen is pushed; elsewhere it is a modal of its own, once a sheet has closed. */
export async function openFromBox(inModal: boolean, ...screen: Parameters<typeof showModal>) {
  if (!inModal) await dismissBottomSheet();
  await (inModal ? goToScreen : showModal)(...screen);
}

export const CLOSE_ADD_MEMBERS = 'close-add-member';

/** Of the screen that adds members. */
export function getHeaderOptions(
  theme: Theme,
  displayName: string,
  { inModal = false }: { inModal?: boolean } = {},
): ScreenOptions {
  const color = theme.sidebarHeaderTextColor;
  const leaving = inModal ? { backButton: { color } } : { leftButtons: [closeButton(CLOSE_ADD_MEMBERS, color)] };
  return { topBar: { subtitle: channelSubtitle(theme, displayName), ...leaving } };
}

/** Names the channel below a screen's title. */
export const channelSubtitle = ({ sidebarHeaderTextColor }: Theme, displayName: string) => ({
  text: displayName,
  color: changeOpacity(sidebarHeaderTextColor, 0.72),
});
