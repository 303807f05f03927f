/** What the app remembers for itself, whatever the server. */

import type { PrepareOptions } from '@/actions/attempt';
import { GLOBAL_IDENTIFIERS as KEYS } from '@/constants/database';
import { Tutorial } from '@/constants/tutorial';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getActiveServerUrl } from '@/managers/server_credentials';
import { inTurn } from '@/utils/async/in_turn';
import { logError } from '@/utils/log';

/** Gives the row, written unless it is only to be prepared, or the error. */
export async function storeGlobal(id: string, value: unknown, { prepareRecordsOnly = false }: PrepareOptions = {}) {
  try {
    const { operator } = DatabaseManagerSingleton.getAppDatabaseAndOperator();
    return await operator.handleGlobal({ globals: [{ id, value }], prepareRecordsOnly });
  } catch (error) {
    logError('storeGlobal', error);
    return { error };
  }
}

export const storeDeviceToken = (token: string) => storeGlobal(KEYS.DEVICE_TOKEN, token);

export const storeFirstLaunch = (prepareRecordsOnly = false) =>
  storeGlobal(KEYS.FIRST_LAUNCH, Date.now(), { prepareRecordsOnly });

export const storeOnboardingViewedValue = (value = true) => storeGlobal(KEYS.ONBOARDING, value);

// Tutorials that the user has seen.

export const storeMultiServerTutorial = (prepareRecordsOnly = false) =>
  storeGlobal(Tutorial.MULTI_SERVER, 'true', { prepareRecordsOnly });

export const storeProfileLongPressTutorial = (prepareRecordsOnly = false) =>
  storeGlobal(Tutorial.PROFILE_LONG_PRESS, 'true', { prepareRecordsOnly });

export const storeSkinEmojiSelectorTutorial = (prepareRecordsOnly = false) =>
  storeGlobal(Tutorial.EMOJI_SKIN_SELECTOR, 'true', { prepareRecordsOnly });

export const storeDraftsTutorial = () => storeGlobal(Tutorial.DRAFTS, 'true');

// The question whether the user likes the app.

export const storeDontAskForReview = (prepareRecordsOnly = false) =>
  storeGlobal(KEYS.DONT_ASK_FOR_REVIEW, 'true', { prepareRecordsOnly });

export const storeLastAskForReview = (prepareRecordsOnly = false) =>
  storeGlobal(KEYS.LAST_ASK_FOR_REVIEW, Date.now(), { prepareRecordsOnly });

// Where the user was last: on the server that is active now.

export const storeLastViewedChannelIdAndServer = (channelId: string) =>
  storeLastViewed(KEYS.LAST_VIEWED_CHANNEL, { channel_id: channelId });

export const removeLastViewedChannelIdAndServer = () => storeLastViewed(KEYS.LAST_VIEWED_CHANNEL);

export const storeLastViewedThreadIdAndServer = (threadId: string) =>
  storeLastViewed(KEYS.LAST_VIEWED_THREAD, { thread_id: threadId });

export const removeLastViewedThreadIdAndServer = () => storeLastViewed(KEYS.LAST_VIEWED_THREAD);

/** In turn, or the clearing of who leaves at once would overtake the storing, which waits for the server's address. */
const storeLastViewed = (key: string, place?: object) =>
  inTurn(key, async () => storeGlobal(key, place ? { server_url: await getActiveServerUrl(), ...place } : null));

// The user knows that no notifications come from this server. It is named by the Base64 of its URL.

export const storePushDisabledInServerAcknowledged = (encodedServerUrl: string) =>
  storeGlobal(KEYS.PUSH_DISABLED_ACK + encodedServerUrl, 'true');

export const removePushDisabledInServerAcknowledged = (encodedServerUrl: string) =>
  storeGlobal(KEYS.PUSH_DISABLED_ACK + encodedServerUrl, null);
