/*
 * Shows a row that opens the screen for converting a group message, passing on nothing but the
 * channel's id.
 */
import { useIntl } from 'react-intl';
import { OptionItem } from '@/components/option/OptionItem';
import { Screens } from '@/constants';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { goToScreen } from '@/navigation/navigation';

const LABEL = { id: t('channel_info.convert_gm_to_channel'), defaultMessage: 'Convert to a Private Channel' };
const TITLE = {
  id: t('channel_info.convert_gm_to_channel.screen_title'),
  defaultMessage: 'Convert to Private Channel',
};

/**
 * Makes no check of its own: ChannelInfoView draws it only for group messages, on a recent enough
 * server and for users who aren't guests.
 */
export function ConvertToChannelLabel({ channelId }: { channelId: string }) {
  const { formatMessage } = useIntl();
  // Without this guard two quick taps could push the same screen twice.
  const open = usePreventDoubleTap(() =>
    goToScreen(Screens.CONVERT_GM_TO_CHANNEL, formatMessage(TITLE), { passProps: { channelId } }),
  );
  return <OptionItem type="default" action={open} icon="lock-outline" label={formatMessage(LABEL)} />;
}
