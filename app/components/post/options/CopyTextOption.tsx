import { SNACK_BAR_TYPE } from '@/constants/snack_bar';
import { t } from '@/i18n/messages';
import { showSnackBar } from '@/navigation/snack_bar';
import { BaseOption, type InSheet } from './BaseOption';
import { copyAndClose } from './copy_and_close';

interface Props extends InSheet {
  postMessage: string;
  sourceScreen: string;
}

export function CopyTextOption({ bottomSheetId, postMessage, sourceScreen }: Props) {
  const copy = async () => {
    const isCopied = await copyAndClose(postMessage, bottomSheetId);
    if (isCopied) await showSnackBar({ barType: SNACK_BAR_TYPE.MESSAGE_COPIED, sourceScreen });
  };
  return (
    <BaseOption
      i18nId={t('mobile.post_info.copy_text')}
      defaultMessage="Copy Text"
      iconName="content-copy"
      onPress={copy}
    />
  );
}
