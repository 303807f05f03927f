import { randomUUID } from 'node:crypto';
import type { IncomingHttpHeaders } from 'node:http';
import { API_PATH } from '@/constants/api';
import type { ApiUser } from '@/types/user';
import { Answer, invalid, notFound, Refusal, signInFirst } from './answer';
import { bookmarkRoutes } from './bookmarks';
import { Call, type Incoming, OpenCall } from './call';
import { categoryRoutes } from './categories';
import { channelListRoutes } from './channel_lists';
import { channelMemberRoutes } from './channel_members';
import { channelRoutes } from './channels';
import type { Chat } from './chat';
import { commandRoutes } from './commands';
import { openConfigRoutes } from './config';
import { conversationRoutes } from './conversations';
import { dialogRoutes } from './dialogs';
import { emojiRoutes, staticRoutes } from './emojis';
import { Fields } from './fields';
import { fileRoutes, openFileRoutes } from './files';
import { groupRoutes } from './groups';
import { readMultipart } from './multipart';
import { pictureRoutes } from './pictures';
import { postListRoutes } from './post_lists';
import { searchRoutes } from './post_search';
import { postRoutes } from './posts';
import { preferenceRoutes } from './preferences';
import { profileAttributeRoutes } from './profile_attributes';
import { reactionRoutes } from './reactions';
import { roleRoutes } from './roles';
import { type Handler, type OpenHandler, Router } from './router';
import { openSessionRoutes, sessionOf, sessionRoutes } from './sessions';
import { signInPageRoutes } from './sign_in_page';
import { statusRoutes } from './statuses';
import { openPageRoutes, openSystemRoutes, pluginRoutes, systemRoutes } from './system';
import { teamMemberRoutes } from './team_members';
import { teamRoutes } from './teams';
import { threadRoutes } from './threads';
import { userSearchRoutes } from './user_search';
import { openUserRoutes, userRoutes } from './users';
import { viewingRoutes } from './viewing';

export interface ServerRequest {
  method: string;
  /** Path and query. */
  url: string;
  headers: IncomingHttpHeaders;
  body: Buffer;
}

type Target = { open: OpenHandler } | { signedIn: Handler };

const ROUTER = new Router<Target>();
addOpen(API_PATH, openConfigRoutes, openFileRoutes, openSessionRoutes, openSystemRoutes, openUserRoutes);
addOpen('', openPageRoutes, signInPageRoutes, staticRoutes);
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
addSignedIn('', pluginRoutes);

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
export function answer(chat: Chat, request: ServerRequest, actor?: ApiUser): Answer {
  try {
    const result = run(chat, request, actor);
    return result instanceof Answer ? result : new Answer(200, result ?? { status: 'OK' });
  } catch (error) {
    return explain(error instanceof URIError ? invalid('path') : error);
  }
}

function run(chat: Chat, request: ServerRequest, actor?: ApiUser) {
  const [path = '', query] = request.url.split('?');
  const found = ROUTER.find(request.method === 'HEAD' ? 'GET' : request.method, path);
  if (!found) throw notFound('page');
  const incoming = { ...readBody(request), headers: request.headers, query: new URLSearchParams(query) };
  const parts = found.parts;
  if ('open' in found.target) return found.target.open(new OpenCall(chat, { ...incoming, parts }));

  const owner = actor
    ? { user: actor, token: '', session: { id: '', create_at: 0, user_id: actor.id } }
    : sessionOf(chat, request.headers.authorization ?? '');
  if (!owner) throw signInFirst();
  return found.target.signedIn(new Call(chat, { ...incoming, parts }, owner.user, owner.session, owner.token));
}

function readBody({ headers, body }: ServerRequest): Pick<Incoming, 'body' | 'files'> {
  const type = headers['content-type'] ?? '';
  if (type.startsWith('multipart/form-data')) {
    const { fields, files } = readMultipart(body, type);
    return { body: new Fields(fields), files };
  }
  try {
    return { body: new Fields(body.length ? JSON.parse(body.toString()) : undefined), files: [] };
  } catch {
    throw invalid('body');
  }
}

function explain(error: unknown) {
  const known = error instanceof Refusal;
  if (!known) console.error(error);
  const { status, id, message } = known ? error : new Refusal(500, 'api.server.app_error', 'The server failed.');
  return new Answer(status, { id, message, detailed_error: '', request_id: randomUUID(), status_code: status });
}
