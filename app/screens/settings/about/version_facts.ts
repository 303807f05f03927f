import * as App from '@platform/device/app_version';
import type { IntlShape } from 'react-intl';
import { t } from '@/i18n/messages';
import type { ApiClientConfig } from '@/types/config';
import { withoutMarks } from '@/utils/text/direction';

interface VersionFact {
  title: string;
  value: string;
  /** Label and value in one line, for copying. */
  line: string;
}

/** The versions of the app, the server and its database. */
export function getVersionFacts({ formatMessage }: IntlShape, config: ApiClientConfig): VersionFact[] {
  const { Version: version = '', BuildNumber: buildNumber = '', SQLDriverName = '', SchemaVersion = '' } = config;
  const app = { version: App.version, number: App.buildNumber };
  const server = { version, buildNumber };
  const hasBuild = buildNumber !== '' && buildNumber !== version;
  return [
    {
      title: formatMessage(APP.title),
      value: formatMessage(APP.value, app),
      line: formatMessage(APP.line, app),
    },
    {
      title: formatMessage(SERVER.title),
      value: hasBuild ? formatMessage(SERVER.value, server) : version,
      line: formatMessage(hasBuild ? SERVER.line : SERVER.lineWithoutBuild, server),
    },
    {
      title: formatMessage(DATABASE.title),
      value: SQLDriverName,
      line: formatMessage(DATABASE.line, { driverName: SQLDriverName }),
    },
    {
      title: formatMessage(SCHEMA.title),
      value: SchemaVersion,
      line: formatMessage(SCHEMA.line, { version: SchemaVersion }),
    },
  ].map((fact) => ({ ...fact, line: withoutMarks(fact.line) }));
}

const APP = {
  title: { id: t('settings.about.app.version.title'), defaultMessage: 'App Version:' },
  value: { id: t('settings.about.app.version.value'), defaultMessage: '{version} (Build {number})' },
  line: { id: t('settings.about.app.version'), defaultMessage: 'App Version: {version} (Build {number})' },
};

const SERVER = {
  title: { id: t('settings.about.server.version.title'), defaultMessage: 'Server Version:' },
  value: { id: t('settings.about.server.version.value'), defaultMessage: '{version} (Build {buildNumber})' },
  line: { id: t('settings.about.server.version'), defaultMessage: 'Server Version: {version} (Build {buildNumber})' },
  lineWithoutBuild: { id: t('settings.about.server.version.noBuild'), defaultMessage: 'Server Version: {version}' },
};

const DATABASE = {
  title: { id: t('settings.about.database.title'), defaultMessage: 'Database:' },
  line: { id: t('settings.about.database'), defaultMessage: 'Database: {driverName}' },
};

const SCHEMA = {
  title: { id: t('settings.about.database.schema.title'), defaultMessage: 'Database Schema Version:' },
  line: { id: t('settings.about.database.schema'), defaultMessage: 'Database Schema Version: {version}' },
};
