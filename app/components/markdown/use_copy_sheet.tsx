import { useManagedConfig } from '@platform/device/managed_config';
import { Clipboard } from '@platform/media/clipboard';
import { type MessageDescriptor, useIntl } from 'react-intl';
import { ITEM_HEIGHT, SlideUpPanelItem } from '@/components/sheet/SlideUpPanelItem';
import { SNACK_BAR_TYPE } from '@/constants/snack_bar';
import { t } from '@/i18n/messages';
import { bottomSheet, dismissBottomSheet } from '@/navigation/navigation';
import { showSnackBar } from '@/navigation/snack_bar';
import { useTheme } from '@/theme/theme_context';
import { bottomSheetSnapPoint } from '@/utils/device';
import { logDebug } from '@/utils/log';

interface CopySheet {
  closeButtonId: string;
  /** Names the row that copies. */
  what: keyof typeof LABELS;
  text: string;
}

const LABELS = {
  code: { id: t('mobile.markdown.code.copy_code'), defaultMessage: 'Copy Code' },
  mention: { id: t('mobile.mention.copy_mention'), defaultMessage: 'Copy Mention' },
  url: { id: t('mobile.markdown.link.copy_url'), defaultMessage: 'Copy URL' },
} satisfies Record<string, MessageDescriptor>;

export const useIsCopyProtected = () => useManagedConfig().copyAndPasteProtection === 'true';

/** For a long press on a piece of a text. The function that it gives does nothing while copying is forbidden. */
export function useCopySheet() {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const isProtected = useIsCopyProtected();

  return ({ closeButtonId, what, text }: CopySheet) => {
    if (isProtected) return;
    void bottomSheet({
      closeButtonId,
      snapPoints: [1, bottomSheetSnapPoint(2, ITEM_HEIGHT)],
      theme,
      title: formatMessage({ id: t('post.options.title'), defaultMessage: 'Options' }),
      renderContent: () => (
        <>
          <SlideUpPanelItem
            leftIcon="content-copy"
            onPress={() => copy(what, text)}
            text={formatMessage(LABELS[what])}
          />
          <SlideUpPanelItem
            destructive
            leftIcon="cancel"
            onPress={() => dismissBottomSheet()}
            text={formatMessage({ id: t('mobile.post.cancel'), defaultMessage: 'Cancel' })}
          />
        </>
      ),
    });
  };
}

/** Copies while the sheet closes: once it has gone, the press is too old for the browser. */
async function copy(what: CopySheet['what'], text: string) {
  const [copying] = await Promise.allSettled([Clipboard.setString(text), dismissBottomSheet()]);
  if (copying.status === 'fulfilled') return;
  logDebug('Nothing was copied', copying.reason);
  if (what === 'url') void showSnackBar({ barType: SNACK_BAR_TYPE.LINK_COPY_FAILED });
}
