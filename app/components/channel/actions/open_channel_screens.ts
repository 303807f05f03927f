/** The screens about a channel that its boxes and its header open. */
import type { ScreenOptions } from '@platform/navigation/screen_options';
import { Screens } from '@/constants';
import type { Theme } from '@/constants/preferences';
import { dismissBottomSheet, goToScreen, showModal } from '@/navigation/navigation';
import { closeButton } from '@/navigation/navigation_options';
import { changeOpacity } from '@/utils/color';

export function openChannelInfo(theme: Theme, title: string, channelId: string) {
  const closeButtonId = 'close-channel-info';
  const leftButtons = [closeButton(closeButtonId, theme.sidebarHeaderTextColor)];
  return showModal(Screens.CHANNEL_INFO, title, { channelId, closeButtonId }, { topBar: { leftButtons } });
}

/** Within a modal the screen is pushed; elsewhere it is a modal of its own, once a sheet has closed. */
export async function openFromBox(inModal: boolean, ...screen: Parameters<typeof showModal>) {
  if (!inModal) await dismissBottomSheet();
  await (inModal ? goToScreen : showModal)(...screen);
}

/** Of the screen that adds members. */
export const getHeaderOptions = (
  { sidebarHeaderTextColor: color }: Theme,
  displayName: string,
  inModal = false,
): ScreenOptions => ({
  topBar: {
    subtitle: { text: displayName, color: changeOpacity(color, 0.72) },
    ...(inModal ? { backButton: { color } } : { leftButtons: [closeButton('close-add-member', color)] }),
  },
});
