import * as App from '@platform/device/app_version';
import { model } from '@platform/device/application';
import { getLogPaths } from '@platform/files/log_files';
import { Share } from '@platform/media/share';
import { Platform } from '@platform/react_native/platform';
import { useIntl } from 'react-intl';
import { Alert } from 'react-native';
import { observeConfig } from '@/database/queries/config';
import { observeCurrentTeamId, observeCurrentUserId } from '@/database/queries/system';
import { withObservables } from '@/hooks/with_observables';
import { t } from '@/i18n/messages';
import type { ApiClientConfig } from '@/types/config';
import { pathWithPrefix } from '@/utils/file/file';
import { getErrorMessage } from '@/utils/server/client_error';
import { SettingItem } from './SettingItem';

interface Props {
  config: ApiClientConfig;
  currentTeamId: string;
  currentUserId: string;
  siteName: string;
}

function ReportProblemView(props: Props) {
  const intl = useIntl();
  const report = () =>
    shareReport(props).catch((error) => {
      const title = intl.formatMessage({ id: t('settings.report_problem.error'), defaultMessage: 'Error' });
      Alert.alert(title, getErrorMessage(error, intl));
    });
  return <SettingItem optionName="report_problem" isLink onPress={report} />;
}

/** Always in English, since the report is read by the support team. */
async function shareReport({ config, currentTeamId, currentUserId, siteName }: Props) {
  const { BuildNumber = '', SupportEmail, Version = '' } = config;
  const lines = [
    'Please share a description of the problem:\n\n',
    `Current User Id: ${currentUserId}`,
    `Current Team Id: ${currentTeamId}`,
    `Server Version: ${Version} (Build ${BuildNumber})`,
    `App Version: ${App.version} (Build ${App.buildNumber})`,
    `App Platform: ${Platform.OS}`,
    `Device Model: ${model}`,
  ];
  await Share.open({
    subject: `Problem with ${siteName} React Native app`,
    email: SupportEmail,
    message: lines.join('\n'),
    urls: (await getLogPaths()).map((path) => pathWithPrefix('file://', path)),
    filenames: ['newer.txt', 'older.txt'], // Chromium shares no ".log"
  });
}

export const ReportProblem = withObservables([], ({ database }) => ({
  config: observeConfig(database),
  currentTeamId: observeCurrentTeamId(database),
  currentUserId: observeCurrentUserId(database),
}))(ReportProblemView);
