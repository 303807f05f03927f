import { Platform } from '@platform/react_native/platform';
import { useIntl } from 'react-intl';
import { OptionItem, type RowProps } from '@/components/option/OptionItem';
import { SettingSeparator } from '@/components/setting/SettingSeparator';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { type OptionEntry, type OptionName, Options } from './option_config';

/** The label and the icon replace those of `optionName`. */
interface Props extends Partial<Omit<RowProps, 'action'>> {
  optionName: OptionName;
  onPress: () => void;
  /** Whether the row opens a page outside the app. It then looks like a link. */
  isLink?: boolean;
  /** Whether there is a line below the row. */
  separator?: boolean;
}

/** A row that opens another screen. A double tap opens it once. */
export function SettingItem({ optionName, onPress, label, isLink = false, separator = !isLink, ...props }: Props) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  const press = usePreventDoubleTap(onPress);
  const { i18nId, defaultMessage, icon }: OptionEntry = Options[optionName];
  return (
    <>
      <OptionItem
        action={() => press()}
        containerStyle={styles.row}
        icon={icon}
        label={label ?? formatMessage({ id: i18nId, defaultMessage })}
        optionLabelTextStyle={isLink && styles.link}
        testID={`settings.${optionName}.option`}
        type={Platform.OS === 'ios' && !isLink ? 'arrow' : 'default'}
        wrapsLabel
        {...props}
      />
      {separator && <SettingSeparator />}
    </>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ linkColor }) => ({
  row: { paddingHorizontal: 16, paddingVertical: 8 },
  link: { color: linkColor },
}));
