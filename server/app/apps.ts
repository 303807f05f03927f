/** The apps plug-in: lists the bindings of its apps, and passes calls on to them. */
import { canRead, findChannel } from '@server/channel/channel_access';
import { forbidden, invalid, notFound } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { routes } from '@server/http/router';
import { AppBindingLocations } from '@/constants/apps';
import type { AppBinding, AppCallResponse } from '@/types/app';
import { logbookOf } from './app';
import { berths } from './berths';
import { drill } from './drill';
import { logbook } from './logbook';
import { weather } from './weather';

const ROUTE = '/plugins/com.vorlinde.apps/api/v1';

/**
 * Bindings are listed in this order. A call finds its app by `id`, so each has to be different.
 */
const APPS = [logbook, weather, berths, drill];

export const appRoutes = routes({
  [`GET ${ROUTE}/bindings`]: () => listBindings(),
  [`POST ${ROUTE}/call`]: (call: Call) => runCall(call),
});

/**
 * Each app gives one group for each place where it has bindings. The filter drops the places it
 * leaves undefined; an empty list would stay.
 */
const listBindings = (): AppBinding[] =>
  APPS.flatMap(({ id: app_id, postMenu, channelInfo, commands }) => [
    { app_id, location: AppBindingLocations.POST_MENU_ITEM, bindings: postMenu },
    { app_id, location: AppBindingLocations.CHANNEL_HEADER_ICON, bindings: channelInfo },
    { app_id, location: AppBindingLocations.COMMAND, bindings: commands },
  ]).filter(({ bindings }) => bindings);

function runCall(call: Call): AppCallResponse {
  const { chat, user, body } = call;
  const context = body.fields('context');
  const app = APPS.find(({ id }) => id === context.text('app_id'));
  if (!app) throw notFound('app');
  // Through the `Map`, only the app's own paths count. Looked up on the object itself, a path such
  // as `constructor` would find an inherited function.
  const run = new Map(Object.entries(app.paths)).get(body.text('path'));
  if (!run) throw invalid('path');
  const channelId = context.text('channel_id');
  // A call without a channel skips this check. The post named in the context isn't checked here;
  // `postOf` in the logbook does that for itself.
  if (channelId && !canRead(chat, user.id, findChannel(chat, channelId))) throw forbidden();
  return { ...run(call), app_metadata: { bot_user_id: logbookOf(call).bot.id } };
}
