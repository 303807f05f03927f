/*
 * Gathers the route tables of the whole server into one router while the module loads, and then
 * answers requests from it. A request goes from `answer` to `run`, which finds the route, reads
 * the body, settles who is asking and calls the handler. Routes are either open or need a
 * signed-in user, and the table a route came from decides which. Whatever is thrown on the way
 * ends in `explain`, so a failure becomes an `Answer` too.
 */
import { randomUUID } from 'node:crypto';
import type { IncomingHttpHeaders } from 'node:http';
import { appRoutes } from '@server/app/apps';
import { bookmarkRoutes } from '@server/bookmark/bookmarks';
import { CALLS_PATH, callRoutes } from '@server/call/calls';
import { categoryRoutes } from '@server/category/categories';
import { channelListRoutes } from '@server/channel/channel_lists';
import { channelMemberRoutes } from '@server/channel/channel_members';
import { channelRoutes } from '@server/channel/channels';
import { conversationRoutes } from '@server/channel/conversations';
import { viewingRoutes } from '@server/channel/viewing';
import { emojiRoutes } from '@server/emoji/emojis';
import { fileRoutes, openFileRoutes } from '@server/file/files';
import { groupRoutes } from '@server/group/groups';
import { Answer, invalid, notFound, Refusal, signInFirst } from '@server/http/answer';
import { Call, type Incoming, OpenCall } from '@server/http/call';
import { Fields } from '@server/http/fields';
import { readMultipart } from '@server/http/multipart';
import { type Handler, type OpenHandler, Router } from '@server/http/router';
import { commandRoutes } from '@server/integration/commands';
import { dialogRoutes } from '@server/integration/dialogs';
import { postListRoutes } from '@server/post/post_lists';
import { searchRoutes } from '@server/post/post_search';
import { postRoutes } from '@server/post/posts';
import { preferenceRoutes } from '@server/preference/preferences';
import { reactionRoutes } from '@server/reaction/reactions';
import { roleRoutes } from '@server/role/roles';
import { openSessionRoutes, sessionOf, sessionRoutes } from '@server/session/sessions';
import { signInPageRoutes } from '@server/session/sign_in_page';
import { siteRoutes } from '@server/site/site';
import { openConfigRoutes } from '@server/system/config';
import { openPageRoutes, openSystemRoutes, pluginRoutes, systemRoutes } from '@server/system/system';
import { teamMemberRoutes } from '@server/team/team_members';
import { teamRoutes } from '@server/team/teams';
import { threadRoutes } from '@server/thread/threads';
import { pictureRoutes } from '@server/user/pictures';
import { profileAttributeRoutes } from '@server/user/profile_attributes';
import { statusRoutes } from '@server/user/statuses';
import { userSearchRoutes } from '@server/user/user_search';
import { openUserRoutes, userRoutes } from '@server/user/users';
import { API_PATH } from '@/constants/api';
import type { ApiUser } from '@/types/user';
import type { Chat } from './chat';

export interface ServerRequest {
  method: string;
  /** Path and query. */
  url: string;
  headers: IncomingHttpHeaders;
  /**
   * The whole body, already received. An empty buffer stands for a request without one.
   */
  body: Buffer;
}

/**
 * The key tells the two kinds apart: `run` looks for `open` and demands an owner for everything
 * else.
 */
type Target = { open: OpenHandler } | { signedIn: Handler };

/**
 * Has to stand above the calls below, which fill it at load. The two functions they use are
 * declarations, so these may come later.
 */
const ROUTER = new Router<Target>();
addOpen(API_PATH, openConfigRoutes, openFileRoutes, openSessionRoutes, openSystemRoutes, openUserRoutes);
// An empty prefix leaves the routes as they are, so these tables name their paths in full.
addOpen('', openPageRoutes, signInPageRoutes, siteRoutes);
addSignedIn(API_PATH, userSearchRoutes, userRoutes, sessionRoutes, statusRoutes, preferenceRoutes, pictureRoutes);
addSignedIn(API_PATH, teamRoutes, teamMemberRoutes, roleRoutes, groupRoutes, profileAttributeRoutes);
addSignedIn(API_PATH, channelRoutes, channelListRoutes, channelMemberRoutes, conversationRoutes);
addSignedIn(API_PATH, categoryRoutes, bookmarkRoutes, postRoutes, postListRoutes, searchRoutes, threadRoutes);
addSignedIn(
  API_PATH,
  viewingRoutes,
  reactionRoutes,
  fileRoutes,
  emojiRoutes,
  commandRoutes,
  dialogRoutes,
  systemRoutes,
);
addSignedIn('', appRoutes, pluginRoutes);
addSignedIn(CALLS_PATH, callRoutes);

/**
 * A route is written as method, space, path. Only its first space is replaced, which puts the
 * prefix right before the path: with the prefix `/x`, `GET /a` becomes `GET /x/a`.
 */
function addOpen(prefix: string, ...tables: Record<string, OpenHandler>[]) {
  for (const [route, open] of tables.flatMap(Object.entries<OpenHandler>)) {
    ROUTER.add(route.replace(' ', ` ${prefix}`), { open });
  }
}

function addSignedIn(prefix: string, ...tables: Record<string, Handler>[]) {
  for (const [route, signedIn] of tables.flatMap(Object.entries<Handler>)) {
    ROUTER.add(route.replace(' ', ` ${prefix}`), { signedIn });
  }
}

/** Does what is asked, in the name of `actor` or of whoever the request's token belongs to. */
export async function answer(chat: Chat, request: ServerRequest, actor?: ApiUser): Promise<Answer> {
  try {
    // The `await` keeps a handler's rejected promise inside this `try`. Without it, the error
    // would go past `explain` to the caller.
    const result = await run(chat, request, actor);
    // Handlers may return plain data, which gets status 200. One that returns nothing, or null,
    // gives `{ status: 'OK' }`. For any other status a handler returns an `Answer` or throws.
    return result instanceof Answer ? result : new Answer(200, result ?? { status: 'OK' });
  } catch (error) {
    // JavaScript throws a `URIError` on a malformed escape such as `%zz`. That is a mistake in the
    // request, so it is told as an invalid path and not as a failure of the server.
    return explain(error instanceof URIError ? invalid('path') : error);
  }
}

/**
 * The order decides which refusal wins: an unknown path comes first, then an unreadable body, and
 * only then a missing session.
 */
async function run(chat: Chat, request: ServerRequest, actor?: ApiUser) {
  const [path = '', query] = request.url.split('?');
  // HEAD shares the routes of GET, so it runs the same handler.
  const found = ROUTER.find(request.method === 'HEAD' ? 'GET' : request.method, path);
  if (!found) throw notFound('page');
  const incoming = { ...(await readBody(request)), headers: request.headers, query: new URLSearchParams(query) };
  const parts = found.parts;
  // Open handlers learn nothing of an owner, even where `actor` is given.
  if ('open' in found.target) return found.target.open(new OpenCall(chat, { ...incoming, parts }));

  // With an `actor`, the authorization header isn't looked at. The session is made up for this one
  // call, with an empty token and id.
  const owner = actor
    ? { user: actor, token: '', session: { id: '', create_at: 0, user_id: actor.id } }
    : sessionOf(chat, request.headers.authorization ?? '');
  if (!owner) throw signInFirst();
  return found.target.signedIn(new Call(chat, { ...incoming, parts }, owner));
}

async function readBody({ headers, body }: ServerRequest): Promise<Pick<Incoming, 'body' | 'files'>> {
  try {
    // Compares only the beginning, since the boundary follows in the same header.
    if (headers['content-type']?.startsWith('multipart/form-data')) {
      const { fields, files } = await readMultipart(body, headers);
      return { body: new Fields(fields), files };
    }
    // Everything that isn't multipart is read as JSON, whatever its content type says.
    // `JSON.parse` fails on an empty string, so an empty body is passed on as `undefined` instead.
    return { body: new Fields(body.length ? JSON.parse(body.toString()) : undefined), files: [] };
  } catch {
    throw invalid('body');
  }
}

/**
 * A `Refusal` is told to the client as it is. Anything else is logged here, and the client gets a
 * general text with status 500, without the error's own message.
 */
function explain(error: unknown) {
  const known = error instanceof Refusal;
  if (!known) console.error(error);
  const { status, id, message } = known ? error : new Refusal(500, 'api.server.app_error', 'The server failed.');
  return new Answer(status, { id, message, detailed_error: '', request_id: randomUUID(), status_code: status });
}
