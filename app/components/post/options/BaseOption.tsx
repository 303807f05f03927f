import { useIntl } from 'react-intl';
import { OptionItem } from '@/components/option/OptionItem';
import type { GlyphName } from '@/constants/glyphs';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { alertFailedChange } from '@/utils/alerts';

interface Props {
  i18nId: string;
  defaultMessage: string;
  iconName: GlyphName;
  isDestructive?: boolean;
  /** May resolve to an object with an `error`. */
  onPress: () => unknown;
  testID?: string;
}

export interface InSheet {
  /** The screen of the sheet that contains the option. The sheet is closed before the option acts. */
  bottomSheetId: string;
}

/** An option in the menu of a post or thread. It ignores further presses while its sheet is closing. */
export function BaseOption({ i18nId, defaultMessage, iconName, isDestructive, onPress, testID }: Props) {
  const intl = useIntl();
  const label = { id: i18nId, defaultMessage };
  const press = usePreventDoubleTap(async () => alertFailedChange(intl, await onPress(), label));
  return (
    <OptionItem
      type="default"
      label={intl.formatMessage(label)}
      icon={iconName}
      destructive={isDestructive}
      action={press}
      testID={testID}
    />
  );
}
