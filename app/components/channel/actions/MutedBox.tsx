import { useIntl } from 'react-intl';
import { toggleMuteChannel } from '@/actions/remote/channel';
import { OptionBox } from '@/components/option/OptionBox';
import { observeIsMutedSetting } from '@/database/queries/channel';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import type { SwitchBoxProps } from './box_props';
import { useSwitchPress } from './use_switch_press';

const MUTE = { id: t('channel_info.muted'), defaultMessage: 'Mute' };

function MutedBoxView({ containerStyle, isMuted, ...box }: SwitchBoxProps & { isMuted: boolean }) {
  const { formatMessage } = useIntl();
  const toggle = useSwitchPress(toggleMuteChannel, MUTE, box);
  return (
    <OptionBox
      containerStyle={containerStyle}
      iconName="bell-outline"
      activeIconName="bell-off-outline"
      text={formatMessage(MUTE)}
      activeText={formatMessage({ id: t('channel_info.is_muted'), defaultMessage: 'Muted' })}
      isActive={isMuted}
      onPress={toggle}
    />
  );
}

export const MutedBox = withObservables(['channelId'], ({ database, channelId }) => ({
  isMuted: observeIsMutedSetting(database, channelId),
}))(MutedBoxView);
