/** Tells people who have left a conversation that a message which they wrote there wasn't sent. */
import { Navigation } from '@platform/navigation/navigation';
import { Alert, AppState } from 'react-native';
import { attemptLocally } from '@/actions/attempt';
import { isInSight } from '@/actions/local/main_pane';
import { Events } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getChannelById } from '@/database/queries/channel';
import { getPostById } from '@/database/queries/post';
import { getCurrentUser } from '@/database/queries/user';
import { getIntlShape, t } from '@/i18n/messages';
import type { ApiPost } from '@/types/post';
import { NOT_SENT } from '@/utils/alerts';
import { DeviceEvents } from '@/utils/device_events';
import { isPostFailed } from '@/utils/post/post';
import { getFullErrorMessage } from '@/utils/server/client_error';
import { reachServer } from './gate';
import { openDraft } from './open_draft';

interface Unsent {
  serverUrl: string;
  post: Pick<ApiPost, 'id' | 'channel_id' | 'root_id'>;
  /** Missing when the app ended before there was an answer. */
  error?: Error;
}

/** What fails within this time, as when the line drops, is told by one alert. In milliseconds. */
const SPELL_MS = 2000;

let untold: Unsent[] = [];
let isTelling = false;

/** Call it once the message is marked as failed: that is how its conversation shows it. */
export const tellUnsent = (unsent: Unsent) =>
  attemptLocally('error on tellUnsent', unsent.serverUrl, async () => {
    const { channel_id: channelId, root_id: rootId } = unsent.post;
    const isSeen = AppState.currentState !== 'background' && !Navigation.isHeld();
    if (isSeen && (await isInSight(unsent.serverUrl, { channelId, rootId }))) {
      DeviceEvents.emit(Events.MESSAGE_FAILED);
      return {};
    }
    untold.push(unsent);
    if (!isTelling) await tellAll();
    return {};
  });

async function tellAll() {
  isTelling = true;
  try {
    while (untold.length) {
      await new Promise((resolve) => setTimeout(resolve, SPELL_MS));
      const failed = untold.toReversed();
      untold = [];
      await alertUnsent((await Promise.all(failed.map(withName))).flatMap((named) => named ?? []));
    }
  } finally {
    isTelling = false;
  }
}

/** Gives nothing when the message has got through by now, or was deleted or sent again, or its user has logged out. */
async function withName(unsent: Unsent) {
  const database = DatabaseManagerSingleton.serverDatabases[unsent.serverUrl]?.database;
  const post = database && (await getPostById(database, unsent.post.id));
  if (!post || !isPostFailed(post)) return undefined;
  const channel = await getChannelById(database, post.channelId);
  return { ...unsent, database, name: channel?.displayName ?? '' };
}

type Named = NonNullable<Awaited<ReturnType<typeof withName>>>;

/** Resolves when it is answered. Its second button leads to the first of the messages. */
async function alertUnsent(messages: readonly Named[]) {
  const [first] = messages;
  if (!first) return;
  const { serverUrl, post, database, error } = first;
  const intl = getIntlShape((await getCurrentUser(database))?.locale);
  const names = [...new Set(messages.map(({ name }) => name))].join(', ');
  const reason = error && getFullErrorMessage(error, intl);
  const title =
    messages.length > 1
      ? intl.formatMessage(SEVERAL_NOT_SENT, { count: messages.length })
      : intl.formatMessage(NOT_SENT);
  const isOpened = await new Promise<boolean>((answer) =>
    Alert.alert(title, [names, reason].filter(Boolean).join('\n\n'), [
      { text: intl.formatMessage(OKAY), style: 'cancel', onPress: () => answer(false) },
      { text: intl.formatMessage(OPEN_CHANNEL), onPress: () => answer(true) },
    ]),
  );
  if (isOpened && (await reachServer(serverUrl, 'Server Switch'))) {
    void openDraft(serverUrl, { channelId: post.channel_id, rootId: post.root_id });
  }
}

const SEVERAL_NOT_SENT = {
  id: t('mobile.post.several_failed'),
  defaultMessage: '{count} messages not sent',
};
const OKAY = { id: t('persistent_notifications.error.okay'), defaultMessage: 'Okay' };
const OPEN_CHANNEL = { id: t('mobile.calls_open_channel'), defaultMessage: 'Open channel' };
