import { useIntl } from 'react-intl';
import { OptionBox } from '@/components/option/OptionBox';
import { SlideUpPanelItem } from '@/components/sheet/SlideUpPanelItem';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import type { BoxProps } from './box_props';
import { openChannelInfo } from './open_channel_screens';

export const VIEW_INFO = { id: t('channel_header.info'), defaultMessage: 'View info' };
export const CHANNEL_INFO = { id: t('screens.channel_info'), defaultMessage: 'Channel Info' };
const INFO = { id: t('intro.channel_info'), defaultMessage: 'Info' };

/** Opens the channel's info. It is a box, or with `showAsLabel` a row of a sheet. */
export function InfoBox({ channelId, containerStyle, showAsLabel }: BoxProps & { showAsLabel?: boolean }) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const open = usePreventDoubleTap(async () => {
    await dismissBottomSheet();
    await openChannelInfo(theme, formatMessage(CHANNEL_INFO), channelId);
  });
  return showAsLabel ? (
    <SlideUpPanelItem leftIcon="information-outline" onPress={open} text={formatMessage(VIEW_INFO)} />
  ) : (
    <OptionBox
      containerStyle={containerStyle}
      iconName="information-outline"
      onPress={open}
      text={formatMessage(INFO)}
    />
  );
}
