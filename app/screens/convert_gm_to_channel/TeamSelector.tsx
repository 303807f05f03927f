import { Platform } from '@platform/react_native/platform';
import { useIntl } from 'react-intl';
import { OptionItem } from '@/components/option/OptionItem';
import { Screens } from '@/constants';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { goToScreen } from '@/navigation/navigation';
import type { ApiTeam } from '@/types/team';

interface Props {
  commonTeams: readonly ApiTeam[];
  selectedTeamId: string;
  onSelectTeam: (teamId: string) => void;
}

export function TeamSelector({ commonTeams, selectedTeamId, onSelectTeam }: Props) {
  const { formatMessage } = useIntl();
  const open = usePreventDoubleTap(() =>
    goToScreen(Screens.TEAM_SELECTOR_LIST, formatMessage(TITLE), {
      passProps: { teams: commonTeams, selectTeam: onSelectTeam },
    }),
  );
  return (
    <OptionItem
      type={Platform.OS === 'ios' ? 'arrow' : 'default'}
      action={open}
      info={commonTeams.find(({ id }) => id === selectedTeamId)?.display_name ?? formatMessage(PLACEHOLDER)}
      label={formatMessage(LABEL)}
    />
  );
}

const LABEL = { id: t('channel_into.convert_gm_to_channel.team_selector.label'), defaultMessage: 'Team' };
const PLACEHOLDER = {
  id: t('channel_into.convert_gm_to_channel.team_selector.placeholder'),
  defaultMessage: 'Select a Team',
};
const TITLE = { id: t('channel_info.convert_gm_to_channel.team_selector_list.title'), defaultMessage: 'Select Team' };
