import { useIntl } from 'react-intl';
import { SettingOption } from '@/components/setting/SettingOption';
import { SettingSeparator } from '@/components/setting/SettingSeparator';
import { t } from '@/i18n/messages';

/** The tile for a theme with colours that the user has chosen in another client. */
export function CustomTheme({ selected, onPress }: { selected: boolean; onPress: () => void }) {
  const { formatMessage } = useIntl();
  return (
    <>
      <SettingSeparator isGroupSeparator />
      <SettingOption
        action={onPress}
        label={formatMessage({ id: t('settings_display.custom_theme'), defaultMessage: 'Custom Theme' })}
        radioItemProps={{ checkedBody: true }}
        selected={selected}
        type="select"
      />
    </>
  );
}
