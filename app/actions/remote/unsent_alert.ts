/** Tells people who have left a conversation that a message which they wrote there wasn't sent. */
import { Navigation } from '@platform/navigation/navigation';
import { Alert } from '@platform/react_native/alert';
import { type AlertButton, AppState } from 'react-native';
import { attemptLocally } from '@/actions/attempt';
import { switchToGlobalDrafts } from '@/actions/local/draft';
import { isInSight } from '@/actions/local/main_pane';
import { Events } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getChannelById } from '@/database/queries/channel';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { getPostById } from '@/database/queries/post';
import { getCurrentUser } from '@/database/queries/user';
import { getIntlShape, t } from '@/i18n/messages';
import { dismissAllModalsAndPopToRoot } from '@/navigation/navigation';
import type { ApiPost } from '@/types/post';
import { NOT_SENT } from '@/utils/alerts';
import { DeviceEvents } from '@/utils/device_events';
import { isPostFailed } from '@/utils/post/post';
import { getFullErrorMessage } from '@/utils/server/client_error';
import { reachServer } from './gate';
import { openDraft } from './open_draft';

interface Unsent {
  serverUrl: string;
  post: Pick<ApiPost, 'id' | 'channel_id' | 'root_id' | 'message'>;
  /** Missing when the app ended before there was an answer. */
  error?: Error;
  /** Whether the message is a draft again, since its channel or thread is gone. */
  isDraft?: boolean;
}

/**
 * Messages that fail within this time, in milliseconds, are told in one alert. Often several fail together, as when the
 * connection drops.
 */
const SPELL_MS = 2000;

/**
 * The failed messages of which the user doesn't know yet, since they haven't answered an alert about them. The newest
 * comes first.
 */
let untold: Unsent[] = [];
let isWaiting = false;

/**
 * Tells the user that a message wasn't sent. Call it after marking the message as failed: if the user has its
 * conversation in sight, no alert opens, since they see the mark.
 */
export const tellUnsent = (unsent: Unsent) =>
  attemptLocally('error on tellUnsent', unsent.serverUrl, async () => {
    const { id, channel_id: channelId, root_id: rootId } = unsent.post;
    const isSeen = !unsent.isDraft && AppState.currentState !== 'background' && !Navigation.isHeld();
    if (isSeen && (await isInSight(unsent.serverUrl, { channelId, rootId }))) {
      DeviceEvents.emit(Events.MESSAGE_FAILED);
      return {};
    }
    untold = [unsent, ...untold.filter(({ post }) => post.id !== id)];
    if (isWaiting) return {};
    isWaiting = true;
    await new Promise((resolve) => setTimeout(resolve, SPELL_MS));
    isWaiting = false;
    await alertUntold();
    return {};
  });

/** Opens one alert about all messages in `untold`. It replaces an earlier one that the user hasn't answered. */
async function alertUntold() {
  const told = untold;
  const messages = (await Promise.all(told.map(withName))).flatMap((named) => named ?? []);
  const [first] = messages;
  if (!first) return;
  const intl = getIntlShape((await getCurrentUser(first.database))?.locale);
  const places = messages.map(({ name, isInThread }) =>
    isInThread ? `${intl.formatMessage(THREAD_IN)} ${name}` : name,
  );
  const names = [...new Set(places)].join(', ');
  const reason = first.error && getFullErrorMessage(first.error, intl);
  const title =
    messages.length > 1
      ? intl.formatMessage(SEVERAL_NOT_SENT, { count: messages.length })
      : intl.formatMessage(NOT_SENT);
  const answer = (work?: () => unknown) => () => {
    untold = untold.filter((unsent) => !told.includes(unsent));
    work?.();
  };
  const buttons: AlertButton[] = [
    { text: intl.formatMessage(OKAY), style: 'cancel', onPress: answer() },
    { text: intl.formatMessage(first.isDraft ? DRAFTS : OPEN_CHANNEL), onPress: answer(() => open(first)) },
  ];
  Alert.alert(title, [names, reason].filter(Boolean).join('\n\n'), buttons, { subject: 'unsent messages' });
}

/**
 * Adds the name by which the alert calls the message: its channel or, for a draft, its text. Resolves to undefined when
 * the message has got through by now, was deleted or sent again, or when its user has logged out.
 */
async function withName(unsent: Unsent) {
  const database = DatabaseManagerSingleton.serverDatabases[unsent.serverUrl]?.database;
  if (!database) return undefined;
  if (unsent.isDraft) return { ...unsent, database, name: unsent.post.message, isInThread: false };
  const post = await getPostById(database, unsent.post.id);
  if (!post || !isPostFailed(post)) return undefined;
  const channel = await getChannelById(database, post.channelId);
  const isInThread = post.rootId !== '' && (await getIsCRTEnabled(database));
  return { ...unsent, database, name: channel?.displayName ?? '', isInThread };
}

async function open({ serverUrl, post, isDraft }: Unsent) {
  if (!(await reachServer(serverUrl, 'Server Switch'))) return;
  if (!isDraft) return openDraft(serverUrl, { channelId: post.channel_id, rootId: post.root_id });
  await dismissAllModalsAndPopToRoot();
  await switchToGlobalDrafts();
}

const SEVERAL_NOT_SENT = {
  id: t('mobile.post.several_failed'),
  defaultMessage: '{count} messages not sent',
};
const THREAD_IN = { id: t('channel_info.thread_in'), defaultMessage: 'Thread in:' };
const OKAY = { id: t('persistent_notifications.error.okay'), defaultMessage: 'Okay' };
const DRAFTS = { id: t('drafts'), defaultMessage: 'Drafts' };
const OPEN_CHANNEL = { id: t('mobile.calls_open_channel'), defaultMessage: 'Open channel' };
