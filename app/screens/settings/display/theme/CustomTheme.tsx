import { useIntl } from 'react-intl';
import { SettingOption } from '@/components/setting/SettingOption';
import { SettingSeparator } from '@/components/setting/SettingSeparator';
import { TITLES } from '@/screens/settings/titles';

/** The tile for a theme with colours that the user has chosen in another client. */
export function CustomTheme({ selected, onPress }: { selected: boolean; onPress: () => void }) {
  const { formatMessage } = useIntl();
  return (
    <>
      <SettingSeparator isGroupSeparator />
      <SettingOption
        action={onPress}
        label={formatMessage(TITLES.customTheme)}
        radioItemProps={{ checkedBody: true }}
        selected={selected}
        type="select"
      />
    </>
  );
}
