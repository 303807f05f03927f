import { useIntl } from 'react-intl';
import { combineLatest, distinctUntilChanged, map, switchMap } from 'rxjs';
import { toggleFavoriteChannel } from '@/actions/remote/category';
import { OptionBox } from '@/components/option/OptionBox';
import { observeIsChannelFavorited } from '@/database/queries/category';
import { observeChannel } from '@/database/queries/channel';
import { observeCurrentTeamId } from '@/database/queries/system';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import type { SwitchBoxProps } from './box_props';
import { useSwitchPress } from './use_switch_press';

const FAVORITE = { id: t('channel_info.favorite'), defaultMessage: 'Favorite' };

function FavoriteBoxView({ containerStyle, isFavorited, ...box }: SwitchBoxProps & { isFavorited: boolean }) {
  const { formatMessage } = useIntl();
  const toggle = useSwitchPress(toggleFavoriteChannel, FAVORITE, box);
  return (
    <OptionBox
      containerStyle={containerStyle}
      iconName="star-outline"
      activeIconName="star"
      text={formatMessage(FAVORITE)}
      activeText={formatMessage({ id: t('channel_info.favorited'), defaultMessage: 'Favorited' })}
      isActive={isFavorited}
      onPress={toggle}
    />
  );
}

export const FavoriteBox = withObservables(['channelId'], ({ database, channelId }) => ({
  isFavorited: combineLatest([observeChannel(database, channelId), observeCurrentTeamId(database)]).pipe(
    map(([channel, currentTeamId]) => channel?.teamId || currentTeamId),
    distinctUntilChanged(),
    switchMap((teamId) => observeIsChannelFavorited(database, teamId, channelId)),
  ),
}))(FavoriteBoxView);
