import { Navigation, type OpenScreen } from '@platform/navigation/navigation';
import { useTab } from '@platform/navigation/Tabs';
import { useOwnScreen } from '@platform/navigation/use_is_in_front';
import { createContext, use, useEffect, useEffectEvent, useState } from 'react';
import { type IntlShape, useIntl } from 'react-intl';
import { Alert } from 'react-native';
import { reachServer } from '@/actions/remote/gate';
import { isRefusedSession } from '@/actions/remote/logout';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getUnsavedForm, keepUnsavedForm, noteSavingForm, takeInterruptedForms } from '@/database/unsaved_text';
import { t } from '@/i18n/messages';
import { reopenScreen } from '@/navigation/navigation';
import { CHANGE_FAILED, explainFailure } from '@/utils/alerts';
import { IN_DOUBT } from '@/utils/server/client_error';
import { isRecord, safeParseJSON } from '@/utils/values';
import { useDatabaseIfAny } from './database_context';
import { useServerUrl } from './server_context';

/** The title above a form that a tablet shows within another screen. */
export const PaneTitleContext = createContext('');

export type UnsavedForm = ReturnType<typeof useUnsavedForm>;

/**
 * What was entered in the form when a banner, a link or a reload closed it. `form` is the name that `useUnsavedForm`
 * gets.
 */
export function useValuesLeftBehind(form: string): unknown {
  const serverUrl = useServerUrl();
  return useState(() => safeParseJSON(getUnsavedForm(serverUrl, form)))[0];
}

/**
 * Keeps what a person has entered in a form until the server has it or the person throws it away. `form` names the form
 * and what it is about. `values` survive JSON and hold no password. They are undefined or {} when nothing was entered.
 */
export function useUnsavedForm(componentId: string, form: string, values: unknown) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const database = useDatabaseIfAny();
  const readScreen = useOwnScreen();
  const paneTitle = use(PaneTitleContext);
  const { isFocused } = useTab();
  const [state] = useState({ isMounted: true, isSaving: false, isInTab: isFocused });
  const json = JSON.stringify(values);
  const entered = json === '{}' ? undefined : json;

  /** Nothing is kept after a logout: the next person at this server must not find it. */
  const isSignedIn = () => DatabaseManagerSingleton.serverDatabases[serverUrl]?.database === database;
  const keep = (kept?: string) => isSignedIn() && keepUnsavedForm(serverUrl, form, kept);
  const noteSaving = (screen?: OpenScreen, failure?: string) =>
    isSignedIn() && noteSavingForm(serverUrl, form, screen && { screen: outlivingPage(screen), failure });
  const ownScreen = () => {
    const screen = readScreen();
    return !screen || screen.id === componentId ? screen : nameless(screen, { topBar: { title: { text: paneTitle } } });
  };
  const isOpen = () => state.isMounted && ownScreen()?.phase !== 'leaving';

  /** For a form that is closed without saving. One that is being saved keeps its values until the server answers. */
  function discard() {
    if (state.isSaving) return;
    keep();
    noteSaving();
  }

  /**
   * Sends the form. If that fails while the form is out of sight, an alert tells the person, and offers to open the
   * form again with its values where that is possible. An answer's `reason` says more than that the form couldn't be
   * saved. Its `left` has the values that are still to be saved if some were.
   */
  async function save<Answer extends { error?: unknown; reason?: string; left?: unknown }>(
    send: () => Promise<Answer>,
  ): Promise<Answer> {
    const screen = ownScreen();
    state.isSaving = true;
    keep(entered); // an earlier try may have kept only its `left`
    noteSaving(screen);
    const answer = await send();
    state.isSaving = false;
    const failed = intl.formatMessage(CHANGE_FAILED);
    // The person reads this text after the next login, when the server's words about the old session are no help.
    const isSessionOver = isRefusedSession(answer.error);
    const failure = answer.reason || (isSessionOver ? failed : explainFailure(intl, answer.error, failed));
    noteSaving(answer.error ? screen : undefined, failure);
    const kept = getUnsavedForm(serverUrl, form); // may be newer, if the form was opened again meanwhile
    const left = answer.left ? JSON.stringify(answer.left) : entered;
    if (kept === entered) keep(answer.error ? left : undefined);
    if (answer.error && !(isOpen() && state.isInTab) && isSignedIn()) {
      if (kept === undefined) keep(left);
      tell(intl, serverUrl, { form, text: failure, screen });
    }
    return answer;
  }

  useEffect(() => {
    state.isInTab = isFocused;
  }, [state, isFocused]);

  // While a closed form slides away, a late answer may still change it.
  const keepEntered = useEffectEvent((values?: string) => isOpen() && keep(values));
  useEffect(() => void keepEntered(entered), [entered]);

  const onPopped = useEffectEvent((popped: string) => popped === componentId && discard());
  useEffect(() => {
    state.isMounted = true;
    const subscription = Navigation.on('screenPopped', (event) => onPopped(event.componentId));
    return () => {
      state.isMounted = false;
      subscription.remove();
    };
  }, [state]);

  return { discard, isOpen, save };
}

/** Tells which forms weren't saved, or perhaps not, when the app ended, and offers to open them as they were. */
export function useInterruptedForms() {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const tellAll = useEffectEvent(() => {
    for (const { form, screen, failure } of takeInterruptedForms(serverUrl))
      if (isScreen(screen)) tell(intl, serverUrl, { form, text: failure || intl.formatMessage(IN_DOUBT), screen });
  });
  useEffect(() => tellAll(), []);
}

const isScreen = (value: unknown): value is OpenScreen => isRecord(value) && isRecord(value.options);

const outlivingPage = (screen: OpenScreen) => (isPlain(screen.props) ? screen : nameless(screen));

/** For a form that can't be opened again: its props can't be stored, or it is a tablet's pane. */
const nameless = (screen: OpenScreen, options = screen.options): OpenScreen => ({
  ...screen,
  name: '',
  props: {},
  options,
});

const isPlain = (value: unknown): boolean => {
  if (typeof value !== 'object' || value === null) return typeof value !== 'function';
  const isOwnClass = ![Object.prototype, Array.prototype].includes(Object.getPrototypeOf(value));
  return !isOwnClass && Object.values(value).every(isPlain);
};

/**
 * Tells that a form wasn't saved, and offers to open it again if `screen` has a name. If the app ends before the person
 * has answered, its next start tells again.
 */
function tell(
  { formatMessage }: IntlShape,
  serverUrl: string,
  { form, text, screen }: { form: string; text: string; screen: OpenScreen | undefined },
) {
  const forget = () => noteSavingForm(serverUrl, form);
  const reopen = async () => {
    forget();
    if (screen && (await reachServer(serverUrl, 'Server Switch'))) await reopenScreen(screen);
  };
  const answers = [
    { text: formatMessage(CANCEL), style: 'cancel' as const, onPress: forget },
    { text: formatMessage(RETRY), onPress: () => void reopen() },
  ];
  Alert.alert(
    screen?.options.topBar?.title?.text ?? '',
    text,
    screen?.name ? answers : [{ text: formatMessage(OK), onPress: forget }],
  );
}

const CANCEL = { id: t('terms_of_service.alert_cancel'), defaultMessage: 'Cancel' };
const RETRY = { id: t('terms_of_service.alert_retry'), defaultMessage: 'Try Again' };
const OK = { id: t('mobile.server_upgrade.button'), defaultMessage: 'OK' };
