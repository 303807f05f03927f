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
  /** Whether the message is a draft again, since its channel is gone. */
  isDraft?: boolean;
}

/** What fails within this time, as when the line drops, is told at once. In milliseconds. */
const SPELL_MS = 2000;

/** The messages that no answered alert has told of, the newest first. */
let untold: Unsent[] = [];
let isWaiting = false;

/** Call it once the message is marked as failed: that is how its conversation shows it. */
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

/** An alert that still stands is replaced by one that speaks for all. */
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

/** Gives nothing when the message has got through by now, or was deleted or sent again, or its user has logged out. */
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
