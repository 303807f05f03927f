import { useIntl } from 'react-intl';
import { toggleMuteChannel } from '@/actions/remote/channel';
import { OptionBox } from '@/components/option/OptionBox';
import { observeIsMutedSetting } from '@/database/queries/channel';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import type { SwitchBoxProps } from './box_props';

function MutedBoxView({ channelId, containerStyle, showSnackBar, isMuted }: SwitchBoxProps & { isMuted: boolean }) {
  const { formatMessage } = useIntl();
  const serverUrl = useServerUrl();
  async function toggle() {
    await dismissBottomSheet();
    return toggleMuteChannel(serverUrl, channelId, showSnackBar);
  }
  return (
    <OptionBox
      containerStyle={containerStyle}
      iconName="bell-outline"
      activeIconName="bell-off-outline"
      text={formatMessage({ id: t('channel_info.muted'), defaultMessage: 'Mute' })}
      activeText={formatMessage({ id: t('channel_info.is_muted'), defaultMessage: 'Muted' })}
      isActive={isMuted}
      onPress={toggle}
    />
  );
}

export const MutedBox = withObservables(['channelId'], ({ database, channelId }) => ({
  isMuted: observeIsMutedSetting(database, channelId),
}))(MutedBoxView);
