import { SNACK_BAR_TYPE } from '@/constants/snack_bar';
import { t } from '@/i18n/messages';
import { copyText } from '@/navigation/copy_text';
import { BaseOption, type InSheet } from './BaseOption';

interface Props extends InSheet {
  postMessage: string;
  sourceScreen: string;
}

export function CopyTextOption({ bottomSheetId, postMessage, sourceScreen }: Props) {
  const copy = () =>
    copyText(postMessage, { barType: SNACK_BAR_TYPE.MESSAGE_COPIED, sheet: bottomSheetId, sourceScreen });
  return (
    <BaseOption
      i18nId={t('mobile.post_info.copy_text')}
      defaultMessage="Copy Text"
      iconName="content-copy"
      onPress={copy}
    />
  );
}
