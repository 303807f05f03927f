import { isCopyForbidden, useManagedConfig } from '@platform/device/managed_config';
import { type MessageDescriptor, useIntl } from 'react-intl';
import { ITEM_HEIGHT, SlideUpPanelItem } from '@/components/sheet/SlideUpPanelItem';
import { Screens } from '@/constants';
import { SNACK_BAR_TYPE } from '@/constants/snack_bar';
import { t } from '@/i18n/messages';
import { copyText } from '@/navigation/copy_text';
import { bottomSheet, dismissBottomSheet } from '@/navigation/navigation';
import { useTheme } from '@/theme/theme_context';
import { bottomSheetSnapPoint } from '@/utils/device';

interface CopySheet {
  /** Chooses the label of the option that copies the text. */
  what: keyof typeof LABELS;
  text: string;
  closeButtonId: string;
  /** An address within the text, which gets its own option. */
  link?: string;
  /** The screen on which a message confirms the copying. Without it only a failure is told. */
  confirmOn?: string;
}

const LABELS = {
  code: { id: t('mobile.markdown.code.copy_code'), defaultMessage: 'Copy Code' },
  header: { id: t('mobile.markdown.copy_header'), defaultMessage: 'Copy header text' },
  mention: { id: t('mobile.mention.copy_mention'), defaultMessage: 'Copy Mention' },
  purpose: { id: t('channel_info.copy_purpose_text'), defaultMessage: 'Copy Purpose Text' },
  url: { id: t('mobile.markdown.link.copy_url'), defaultMessage: 'Copy URL' },
} satisfies Record<string, MessageDescriptor>;

export const useIsCopyProtected = () => isCopyForbidden(useManagedConfig());

/** Returns a function that opens a sheet with options to copy a text. It does nothing if copying isn't allowed. */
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
            onPress={() => onCopy(text, { isLink: what === 'url', confirmOn })}
            text={formatMessage(LABELS[what])}
          />
          {link ? (
            <SlideUpPanelItem
              leftIcon="link-variant"
              onPress={() => onCopy(link, { isLink: true, confirmOn })}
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

/** Copies a text, closes the sheet and says so on the screen `confirmOn`. */
export const onCopy = (text: string, { isLink = false, confirmOn }: { isLink?: boolean; confirmOn?: string } = {}) =>
  copyText(text, {
    barType: isLink ? SNACK_BAR_TYPE.LINK_COPIED : SNACK_BAR_TYPE.TEXT_COPIED,
    isQuiet: !confirmOn,
    sheet: Screens.BOTTOM_SHEET,
    sourceScreen: confirmOn,
  });
