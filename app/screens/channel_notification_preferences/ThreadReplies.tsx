/*
 * A block with a single toggle for replies to followed threads. The parent owns the state and
 * turns the boolean into a level to store.
 */
import { useIntl } from 'react-intl';
import { SettingBlock } from '@/components/setting/SettingBlock';
import { SettingOption } from '@/components/setting/SettingOption';
import { SettingSeparator } from '@/components/setting/SettingSeparator';
import { t } from '@/i18n/messages';

const HEADING = { id: t('channel_notification_preferences.thread_replies'), defaultMessage: 'Thread replies' };
const LABEL = {
  id: t('channel_notification_preferences.notification.thread_replies'),
  defaultMessage: 'Notify me about replies to threads I’m following in this channel',
};

/**
 * The heading is passed as a message descriptor, while the label has to be formatted here first,
 * which is why the intl hook is called in place.
 */
export const ThreadReplies = ({ isSelected, onPress }: { isSelected: boolean; onPress: (isOn: boolean) => void }) => (
  <SettingBlock headerText={HEADING}>
    <SettingOption type="toggle" action={onPress} label={useIntl().formatMessage(LABEL)} selected={isSelected} />
    <SettingSeparator />
  </SettingBlock>
);
