/** Texts and buttons for everything that can keep the app from opening. */

import type { BrowserLack } from '@platform/device/browser_lack';
import { restartApp } from '@platform/device/window_pause';
import { BehaviorSubject } from 'rxjs';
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

export const openElsewhere = (takeBack: () => unknown): Obstacle => ({
  title: format(texts.openElsewhere),
  choices: [{ label: format(texts.useHere), choose: takeBack }],
});

/** The app's own database can't be opened. */
export const noStorage = (trouble: DatabaseTrouble): Obstacle =>
  trouble.reason === 'waiting'
    ? { title: format(texts.openElsewhere), text: reasonOf(trouble), choices: [] }
    : {
        title: format(texts.noStart),
        text: reasonOf(trouble),
        choices: [retry(restartApp), ...choiceToLoadAnew(trouble, DatabaseManagerSingleton.deleteAppDatabase)],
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

/** A server's database can't be opened. Its data isn't lost, so only that of a later version may be given up. */
export function closedServer(
  name: string,
  trouble: DatabaseTrouble | undefined,
  { others, deleteData }: { others: Choice[]; deleteData: () => Promise<void> },
): Obstacle {
  const loadAnew = trouble ? choiceToLoadAnew(trouble, deleteData) : [];
  const lines = [...(trouble ? [reasonOf(trouble)] : []), ...loadAnew.map(() => format(texts.loadAnewDetails))];
  return {
    title: format(texts.closedServer, { name }),
    text: lines.join('\n\n'),
    choices: [retry(restartApp), ...loadAnew, ...others],
  };
}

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

/** After a return to an earlier version of the app, the later one may never come back. */
const choiceToLoadAnew = ({ reason }: DatabaseTrouble, deleteData: () => Promise<void>): Choice[] =>
  reason === 'newer' ? [{ label: format(texts.loadAnew), choose: () => deleteData().then(restartApp) }] : [];

const retry = (choose: () => unknown): Choice => ({ label: format(texts.retry), choose });

const reasonOf = (trouble: DatabaseTrouble) => describeTrouble(trouble, getIntlShape());

const format = (text: { id: string; defaultMessage: string }, values?: Record<string, string>) =>
  getIntlShape().formatMessage(text, values);

const texts = {
  openElsewhere: { id: t('mobile.start.elsewhere'), defaultMessage: 'The app is open in another window' },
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
      'If there is no update, load this server’s data again. Drafts and unsent messages on this device will be lost.',
  },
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
