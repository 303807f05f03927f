/** Stores values that belong to the app on this device, independent of any server. */

import { GLOBAL_IDENTIFIERS as KEYS } from '@/constants/database';
import { Tutorial } from '@/constants/tutorial';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getActiveOrFirstServerUrl } from '@/managers/server_credentials';
import { inTurn } from '@/utils/async/in_turn';
import { logError } from '@/utils/log';

/** Stores a value. Resolves to its row, or to `{ error }`. */
export async function storeGlobal(id: string, value: unknown) {
  try {
    await DatabaseManagerSingleton.whenOpen();
    const { operator } = DatabaseManagerSingleton.getAppDatabaseAndOperator();
    return await operator.handleGlobal({ globals: [{ id, value }], prepareRecordsOnly: false });
  } catch (error) {
    logError('storeGlobal', error);
    return { error };
  }
}

export const storeDeviceToken = (token: string) => storeGlobal(KEYS.DEVICE_TOKEN, token);

export const storeFirstLaunch = () => storeGlobal(KEYS.FIRST_LAUNCH, Date.now());

export const storeOnboardingViewedValue = (value = true) => storeGlobal(KEYS.ONBOARDING, value);

// Tutorials that the user has seen.

export const storeMultiServerTutorial = () => storeGlobal(Tutorial.MULTI_SERVER, 'true');

export const storeProfileLongPressTutorial = () => storeGlobal(Tutorial.PROFILE_LONG_PRESS, 'true');

export const storeSkinEmojiSelectorTutorial = () => storeGlobal(Tutorial.EMOJI_SKIN_SELECTOR, 'true');

export const storeDraftsTutorial = () => storeGlobal(Tutorial.DRAFTS, 'true');

/** The user has pressed or closed the line that offers notifications. */
export const storeNotificationsOffered = () => storeGlobal(KEYS.NOTIFICATIONS_OFFERED, 'true');

// When the user was asked for a review of the app.

export const storeDontAskForReview = () => storeGlobal(KEYS.DONT_ASK_FOR_REVIEW, 'true');

export const storeLastAskForReview = () => storeGlobal(KEYS.LAST_ASK_FOR_REVIEW, Date.now());

// The channel and the thread that the user viewed last, with the active server's URL.

export const storeLastViewedChannelIdAndServer = (channelId: string) =>
  storeLastViewed(KEYS.LAST_VIEWED_CHANNEL, { channel_id: channelId });

export const removeLastViewedChannelIdAndServer = () => storeLastViewed(KEYS.LAST_VIEWED_CHANNEL);

export const storeLastViewedThreadIdAndServer = (threadId: string) =>
  storeLastViewed(KEYS.LAST_VIEWED_THREAD, { thread_id: threadId });

export const removeLastViewedThreadIdAndServer = () => storeLastViewed(KEYS.LAST_VIEWED_THREAD);

/**
 * Stores or, without `place`, clears the last viewed place. The calls run in turn: storing first waits for
 * `getActiveOrFirstServerUrl`, and a later call that clears would otherwise finish before it.
 */
const storeLastViewed = (key: string, place?: object) =>
  inTurn('last viewed', key, async () =>
    storeGlobal(key, place ? { server_url: await getActiveOrFirstServerUrl(), ...place } : null),
  );

// Whether the user has confirmed the warning that a server sends no notifications. Takes the Base64 of the server's
// URL.

export const storePushDisabledInServerAcknowledged = (encodedServerUrl: string) =>
  storeGlobal(KEYS.PUSH_DISABLED_ACK + encodedServerUrl, 'true');

export const removePushDisabledInServerAcknowledged = (encodedServerUrl: string) =>
  storeGlobal(KEYS.PUSH_DISABLED_ACK + encodedServerUrl, null);
