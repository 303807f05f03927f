import type { IntlShape, MessageDescriptor } from 'react-intl';
import { Alert } from 'react-native';
import { t } from '@/i18n/messages';
import type { ApiFileInfo } from '@/types/file';

export const alertDownloadDocumentDisabled = (intl: IntlShape) =>
  tell(
    intl,
    { id: t('mobile.downloader.disabled_title'), defaultMessage: 'Download disabled' },
    {
      text: {
        id: t('mobile.downloader.disabled_description'),
        defaultMessage:
          'File downloads are disabled on this server. Please contact your System Admin for more details.\n',
      },
    },
  );

export const alertDownloadFailed = (intl: IntlShape) =>
  tell(
    intl,
    { id: t('mobile.downloader.failed_title'), defaultMessage: 'Download failed' },
    {
      text: {
        id: t('mobile.downloader.failed_description'),
        defaultMessage:
          'An error occurred while downloading the file. Please check your internet connection and try again.\n',
      },
    },
  );

export const alertFailedToOpenDocument = (
  { extension = '' }: Partial<Pick<ApiFileInfo, 'extension'>>,
  intl: IntlShape,
) =>
  tell(
    intl,
    { id: t('mobile.document_preview.failed_title'), defaultMessage: 'Open Document failed' },
    {
      text: {
        id: t('mobile.document_preview.failed_description'),
        defaultMessage:
          'An error occurred while opening the document. Please make sure you have a {fileType} viewer installed and try again.\n',
      },
      values: { fileType: extension.toUpperCase() },
    },
  );

function tell(
  intl: IntlShape,
  title: MessageDescriptor,
  { text, values }: { text: MessageDescriptor; values?: Record<string, string> },
) {
  const ok = intl.formatMessage({ id: t('mobile.server_upgrade.button'), defaultMessage: 'OK' });
  Alert.alert(intl.formatMessage(title), intl.formatMessage(text, values), [{ text: ok }]);
}
