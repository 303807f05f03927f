import { useIntl } from 'react-intl';
import { OptionBox } from '@/components/option/OptionBox';
import { Screens } from '@/constants';
import { getChannelById } from '@/database/queries/channel';
import { useDatabase } from '@/hooks/database_context';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import type { BoxProps } from './box_props';
import { getHeaderOptions, openFromBox } from './open_channel_screens';

export function AddMembersBox({ channelId, inModal = false, containerStyle }: BoxProps) {
  const database = useDatabase();
  const theme = useTheme();
  const text = useIntl().formatMessage({ id: t('intro.add_members'), defaultMessage: 'Add members' });
  const open = usePreventDoubleTap(async () => {
    const options = getHeaderOptions(theme, (await getChannelById(database, channelId))?.displayName ?? '', {
      inModal,
    });
    await openFromBox(inModal, Screens.CHANNEL_ADD_MEMBERS, text, { passProps: { channelId, inModal }, options });
  });
  return <OptionBox containerStyle={containerStyle} iconName="account-plus-outline" onPress={open} text={text} />;
}
