import { useIntl } from 'react-intl';
import { distinctUntilChanged, map } from 'rxjs';
import { OptionBox } from '@/components/option/OptionBox';
import { Screens } from '@/constants';
import { observeChannelInfo } from '@/database/queries/channel';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import type { BoxProps } from './box_props';
import { openFromBox } from './open_channel_screens';

const SET = { id: t('channel_info.set_header'), defaultMessage: 'Set Header' };
const EDIT = { id: t('channel_info.edit_header'), defaultMessage: 'Edit Header' };
const TITLE = { id: t('screens.channel_edit_header'), defaultMessage: 'Edit Channel Header' };

function SetHeaderBoxView({
  channelId,
  inModal = false,
  containerStyle,
  isHeaderSet,
}: BoxProps & { isHeaderSet: boolean }) {
  const { formatMessage } = useIntl();
  const open = usePreventDoubleTap(() =>
    openFromBox(inModal, Screens.CREATE_OR_EDIT_CHANNEL, formatMessage(TITLE), {
      passProps: { channelId, headerOnly: true },
    }),
  );
  const text = formatMessage(isHeaderSet ? EDIT : SET);
  return <OptionBox containerStyle={containerStyle} iconName="pencil-outline" onPress={open} text={text} />;
}

export const SetHeaderBox = withObservables(['channelId'], ({ database, channelId }) => ({
  isHeaderSet: observeChannelInfo(database, channelId).pipe(
    map((info) => Boolean(info?.header)),
    distinctUntilChanged(),
  ),
}))(SetHeaderBoxView);
