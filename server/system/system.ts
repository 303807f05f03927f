/*
 * Answers the general routes: ping, a page at the root, time zones, plug-ins, data retention,
 * terms of service and two messages written by a bot. Most handlers just read the store. The terms
 * route changes the user, and the two bot routes share writeAsBot, which posts into the direct
 * channel of bot and user.
 */
import { callsManifests } from '@server/call/calls';
import { directChannel } from '@server/channel/conversations';
import type { Chat } from '@server/chat';
import { Answer, invalid, notFound } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { openRoutes, routes } from '@server/http/router';
import { addPost } from '@server/post/posts';
import { expandLink } from '@server/site/site';
import { findUserByName } from '@server/user/people';
import { General } from '@/constants/general';
import type { ApiPing, ApiPluginManifest, ApiRetentionPolicies } from '@/types/system';
import type { ApiUser } from '@/types/user';

const PAGE = `<!doctype html><html lang="en"><title>Harbour</title><p>A chat server is running here.</p></html>`;

/**
 * CanReceiveNotifications is added only if the query has a device_id, since spreading false adds
 * nothing. It is the text of SendPushNotifications, or 'unknown' once that key has been removed
 * from the configuration.
 */
export const openSystemRoutes = openRoutes({
  'GET /system/ping': ({ store, query }): ApiPing => ({
    status: 'OK',
    ...(query.has('device_id') && { CanReceiveNotifications: store.config.SendPushNotifications ?? 'unknown' }),
  }),
});

/** Pages outside of the API. */
export const openPageRoutes = openRoutes({
  'GET /': () => new Answer(200, PAGE, { 'content-type': 'text/html; charset=utf-8' }),
});

/**
 * Reports to client_perf are accepted and dropped. The retention policy compares with 'true'
 * because the configuration holds texts, and a text 'false' would count as true by itself.
 */
export const systemRoutes = routes({
  'GET /system/timezones': () => Intl.supportedValuesOf('timeZone'),
  'POST /client_perf': () => undefined,
  'GET /redirect_location': ({ store, query }) => ({ location: expandLink(store, query.get('url') ?? '') }),
  'GET /plugins/webapp': ({ store }): ApiPluginManifest[] => [
    { id: General.NPS_PLUGIN_ID, version: '1.3.2' },
    ...callsManifests(store),
  ],

  'GET /data_retention/policy': ({ store }) => ({
    message_deletion_enabled: store.config.DataRetentionEnableMessageDeletion === 'true',
    file_deletion_enabled: false,
    message_retention_cutoff: 0,
    file_retention_cutoff: 0,
  }),
  'GET /users/:user/data_retention/team_policies': (call) => paged(call, call.store.teamPolicies),
  'GET /users/:user/data_retention/channel_policies': (call) => paged(call, call.store.channelPolicies),

  'GET /terms_of_service': ({ store }) => {
    if (!store.terms) throw notFound('terms_of_service');
    return store.terms;
  },
  'POST /users/:user/terms_of_service': ({ store, user, body }) => {
    const id = body.text('termsOfServiceId');
    // Only the current terms can be answered. While the store has none, every id is invalid.
    if (id !== store.terms?.id) throw invalid('termsOfServiceId');
    const accepted = body.flag('accepted');
    // Declining clears an earlier acceptance: the id is emptied and its time goes back to 0.
    user.terms_of_service_id = accepted ? id : '';
    user.terms_of_service_create_at = accepted ? store.now() : 0;
    // A second call of now gives a later time than the line above, as the store never gives the
    // same one twice.
    user.update_at = store.now();
  },

  'POST /notifications/test': ({ chat, user }) => {
    // The braces drop the post, so this handler returns nothing, while the feedback route below
    // returns it.
    writeAsBot(chat, user, 'If you got a notification for this message, it works!');
  },
});

/** Routes of the plug-in that asks people for feedback. */
export const pluginRoutes = routes({
  [`POST /plugins/${General.NPS_PLUGIN_ID}/api/v1/give_feedback`]: ({ chat, user }: Call) =>
    writeAsBot(chat, user, 'What do you think of this server? Just answer here.'),
});

function writeAsBot(chat: Chat, user: ApiUser, message: string) {
  // The bot is an ordinary user found by name. Without it in the store, both routes that write
  // through here answer that no user was found.
  const bot = findUserByName(chat.store, General.NPS_PLUGIN_BOT_USERNAME);
  if (!bot) throw notFound('user');
  const channel = directChannel(chat, [bot, user]);
  return addPost(chat, { channel_id: channel.id, user_id: bot.id, message });
}

function paged<Policy>(call: Call, policies: Policy[]): ApiRetentionPolicies<Policy> {
  // The count is that of all policies, not of the page, so a client can tell whether more pages
  // follow.
  return { policies: call.page(policies), total_count: policies.length };
}
