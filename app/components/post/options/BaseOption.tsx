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
  /** It may give an `error`. */
  onPress: () => unknown;
  testID?: string;
}

export interface InSheet {
  /** The screen of the sheet that it stands in, which closes before it acts. */
  bottomSheetId: string;
}

/** A row in the menu of a post or a thread. A second press while the sheet is closing doesn't count. */
export function BaseOption({ i18nId, defaultMessage, iconName, isDestructive, onPress, testID }: Props) {
  const intl = useIntl();
  const label = intl.formatMessage({ id: i18nId, defaultMessage });
  const press = usePreventDoubleTap(async () => alertFailedChange(intl, await onPress()));
  return (
    <OptionItem
      type="default"
      label={label}
      icon={iconName}
      destructive={isDestructive}
      action={press}
      testID={testID}
    />
  );
}
