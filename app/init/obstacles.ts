/** Texts and buttons for everything that can keep the app from opening. */

import type { BrowserLack } from '@platform/device/browser_lack';
import { restartApp } from '@platform/device/window_pause';
import { Alert } from 'react-native';
import { BehaviorSubject } from 'rxjs';
import { takeFiles } from '@/database/engine/windows';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { DatabaseTrouble } from '@/database/manager/trouble';
import { describeTrouble } from '@/database/manager/trouble_text';
import { getIntlShape, t } from '@/i18n/messages';
import { getErrorMessage, getFullErrorMessage, isNetworkFailure } from '@/utils/server/client_error';

/** `ObstacleScreen` shows it in place of all screens, until one of the choices is pressed. */
export interface Obstacle {
  title: string;
  text?: string;
  choices: Choice[];
}

export interface Choice {
  label: string;
  choose: () => unknown;
}

export const obstacle = new BehaviorSubject<Obstacle | undefined>(undefined);

/** Begins anew to use the app here: meanwhile another window may have started a later version of it. */
export const openElsewhere = (): Obstacle => ({
  title: format(texts.openElsewhere),
  choices: [{ label: format(texts.useHere), choose: restartApp }],
});

/** The app's own database can't be opened. */
export const noStorage = (trouble: DatabaseTrouble): Obstacle =>
  trouble.reason === 'waiting' || trouble.reason === 'inCall'
    ? {
        title: format(texts.openElsewhere),
        text: reasonOf(trouble),
        choices: trouble.reason === 'inCall' ? [{ label: format(texts.leaveCall), choose: takeFiles }] : [],
      }
    : {
        title: format(texts.noStart),
        text: linesOf(reasonOf(trouble), mayLoadAnew(trouble) && format(texts.loadAppAnewDetails)),
        choices: [retry(restartApp), ...choiceToLoadAnew(trouble, () => DatabaseManagerSingleton.renewAppDatabase())],
      };

export const unfitBrowser = (lack: BrowserLack): Obstacle => ({
  title: format(texts.noStart),
  text: format(lacks[lack]),
  choices: [retry(restartApp)],
});

export const noStart = (error: unknown): Obstacle => ({
  title: format(texts.noStart),
  text: getFullErrorMessage(error),
  choices: [retry(restartApp)],
});

/** A server's database can't be opened, or not be read. */
export const closedServer = (
  name: string,
  trouble: DatabaseTrouble | undefined,
  { others, renewData }: { others: Choice[]; renewData: () => Promise<void> },
): Obstacle => ({
  title: format(texts.closedServer, { name }),
  text: trouble && describeServerTrouble(trouble),
  choices: [retry(restartApp), ...(trouble ? choiceToLoadAnew(trouble, renewData) : []), ...others],
});

/** Damage has shown while the server is open. It may lie where the person never looks, so it is left to them. */
export const alertDamage = (name: string, trouble: DatabaseTrouble, renewData: () => Promise<void>) =>
  Alert.alert(name, describeServerTrouble(trouble), [
    { text: format(texts.later), style: 'cancel' },
    ...choiceToLoadAnew(trouble, renewData).map(({ label, choose }) => ({ text: label, onPress: choose })),
  ]);

const describeServerTrouble = (trouble: DatabaseTrouble) =>
  linesOf(reasonOf(trouble), mayLoadAnew(trouble) && format(texts.loadAnewDetails));

/** A server has no data here yet, or no longer, and it couldn't be loaded. */
export function failedUpgrade(
  name: string,
  error: unknown,
  { tryAgain, forget }: { tryAgain: () => unknown; forget: () => unknown },
): Obstacle {
  const choices = [retry(tryAgain), { label: format(texts.forget), choose: forget }];
  return isNetworkFailure(error)
    ? { title: format(texts.closedServer, { name }), text: getErrorMessage(error, getIntlShape()), choices }
    : {
        title: format(texts.noUpgrade),
        text: format(texts.noUpgradeDetails, { details: getFullErrorMessage(error) }),
        choices,
      };
}

export const openOther = (name: string, choose: () => unknown): Choice => ({
  label: format(texts.openOther, { name }),
  choose,
});

/** Damage stays and, after a return to an earlier version of the app, the later one may never come back. */
const mayLoadAnew = ({ reason }: DatabaseTrouble) => reason === 'damaged' || reason === 'newer';

const choiceToLoadAnew = (trouble: DatabaseTrouble, renewData: () => Promise<void>): Choice[] =>
  mayLoadAnew(trouble) ? [{ label: format(texts.loadAnew), choose: () => renewData().finally(restartApp) }] : [];

const linesOf = (...lines: (string | false)[]) => lines.filter(Boolean).join('\n\n');

export const retry = (choose: () => unknown): Choice => ({ label: format(texts.retry), choose });

const reasonOf = (trouble: DatabaseTrouble) => describeTrouble(trouble, getIntlShape());

const format = (text: { id: string; defaultMessage: string }, values?: Record<string, string>) =>
  getIntlShape().formatMessage(text, values);

const texts = {
  openElsewhere: { id: t('mobile.start.elsewhere'), defaultMessage: 'The app is open in another window' },
  leaveCall: { id: t('mobile.calls_leave_call'), defaultMessage: 'Leave call' },
  useHere: { id: t('mobile.start.use_here'), defaultMessage: 'Use it here' },
  noStart: { id: t('mobile.start.failed'), defaultMessage: 'The app can’t start' },
  closedServer: { id: t('mobile.start.closed_server'), defaultMessage: '{name} can’t be opened' },
  noUpgrade: { id: t('mobile.start.upgrade_failed'), defaultMessage: 'Error Upgrading' },
  noUpgradeDetails: {
    id: t('mobile.start.upgrade_failed.details'),
    defaultMessage: 'An error occurred while upgrading the app to the new version.\n\nDetails: {details}',
  },
  openOther: { id: t('mobile.start.open_other'), defaultMessage: 'Open {name}' },
  forget: { id: t('mobile.start.forget_server'), defaultMessage: 'Delete the data of this server' },
  loadAnew: { id: t('mobile.start.load_anew'), defaultMessage: 'Load the data again' },
  loadAnewDetails: {
    id: t('mobile.start.load_anew.details'),
    defaultMessage:
      'If nothing else helps, load this server’s data again. Drafts and unsent messages that can’t be read any more will be lost.',
  },
  loadAppAnewDetails: {
    id: t('mobile.start.load_anew.app'),
    defaultMessage:
      'If nothing else helps, load the data again. You stay signed in and keep your drafts and messages. Only names that you gave to servers may be lost.',
  },
  later: { id: t('mobile.update.later'), defaultMessage: 'Later' },
  retry: { id: t('mobile.start.retry'), defaultMessage: 'Retry' },
};

const lacks = {
  insecure: {
    id: t('mobile.start.insecure'),
    defaultMessage: 'The browser lets it run only under an address that begins with https://.',
  },
  old: {
    id: t('mobile.start.old_browser'),
    defaultMessage: 'This browser is too old. Update it; an iPhone or iPad needs iOS 17.4 or later.',
  },
  private: {
    id: t('mobile.start.private_window'),
    defaultMessage:
      'This is a private window, or the browser forbids this site to store data. Open the app in an ordinary window, and let it store data.',
  },
};
