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

interface CopyRow {
  /** Names the row that copies. */
  what: keyof typeof LABELS;
  text: string;
}

interface CopySheet extends CopyRow {
  closeButtonId: string;
  /** An address within the text, which gets a row of its own. */
  link?: string;
  /** The screen on which a snack bar says that it was copied. Without one, nothing does. */
  confirmOn?: string;
}

const LABELS = {
  code: { id: t('mobile.markdown.code.copy_code'), defaultMessage: 'Copy Code' },
  header: { id: t('mobile.markdown.copy_header'), defaultMessage: 'Copy header text' },
  mention: { id: t('mobile.mention.copy_mention'), defaultMessage: 'Copy Mention' },
  purpose: { id: t('channel_info.copy_purpose_text'), defaultMessage: 'Copy Purpose Text' },
  url: { id: t('mobile.markdown.link.copy_url'), defaultMessage: 'Copy URL' },
} satisfies Record<string, MessageDescriptor>;

export const useIsCopyProtected = () => useManagedConfig().copyAndPasteProtection === 'true';

/** For a long press on a piece of a text. The function that it gives does nothing while copying is forbidden. */
export function useCopySheet() {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const isProtected = useIsCopyProtected();

  return ({ closeButtonId, what, text, link, confirmOn }: CopySheet) => {
    if (isProtected) return;
    void bottomSheet({
      closeButtonId,
      snapPoints: [1, bottomSheetSnapPoint(link ? 3 : 2, ITEM_HEIGHT)],
      theme,
      title: formatMessage({ id: t('post.options.title'), defaultMessage: 'Options' }),
      renderContent: () => (
        <>
          <SlideUpPanelItem
            leftIcon="content-copy"
            onPress={() => copy({ what, text }, confirmOn)}
            text={formatMessage(LABELS[what])}
          />
          {link ? (
            <SlideUpPanelItem
              leftIcon="link-variant"
              onPress={() => copy({ what: 'url', text: link }, confirmOn)}
              text={formatMessage(LABELS.url)}
            />
          ) : null}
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
async function copy({ what, text }: CopyRow, sourceScreen?: string) {
  const [copying] = await Promise.allSettled([Clipboard.setString(text), dismissBottomSheet()]);
  if (copying.status === 'fulfilled') {
    const barType = what === 'url' ? SNACK_BAR_TYPE.LINK_COPIED : SNACK_BAR_TYPE.TEXT_COPIED;
    if (sourceScreen) void showSnackBar({ barType, sourceScreen });
    return;
  }
  logDebug('Nothing was copied', copying.reason);
  if (what === 'url') void showSnackBar({ barType: SNACK_BAR_TYPE.LINK_COPY_FAILED });
}
