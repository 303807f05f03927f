import type { Chat } from '@server/chat';
import type { ApiSession } from '@/types/session';
import type { ApiUser } from '@/types/user';
import { notFound } from './answer';
import type { Fields } from './fields';
import type { FilePart } from './multipart';

export interface Incoming {
  headers: Record<string, string | string[] | undefined>;
  query: URLSearchParams;
  body: Fields;
  files: FilePart[];
  /** The parts of the path that have names in the route, by these names. */
  parts: Record<string, string>;
}

/** A request that needs no session. */
export class OpenCall<Name extends string = string> {
  readonly chat: Chat;
  readonly body: Fields;
  readonly files: FilePart[];
  readonly query: URLSearchParams;
  readonly #incoming: Incoming;

  constructor(chat: Chat, incoming: Incoming) {
    this.chat = chat;
    this.body = incoming.body;
    this.files = incoming.files;
    this.query = incoming.query;
    this.#incoming = incoming;
  }

  get store() {
    return this.chat.store;
  }

  part(name: Name): string {
    const part = this.#incoming.parts[name];
    if (part === undefined) throw notFound(name);
    return part;
  }

  header(name: string) {
    return String(this.#incoming.headers[name] ?? '');
  }

  flag(name: string) {
    return this.query.get(name) === 'true';
  }

  number(name: string, otherwise = 0) {
    const text = this.query.get(name);
    return text && Number.isFinite(Number(text)) ? Number(text) : otherwise;
  }

  /** The page of the list that the request asks for. */
  page<Entry>(list: readonly Entry[], size = this.number('per_page', 60)) {
    const from = this.number('page') * size;
    return list.slice(from, from + size);
  }
}

/** A request by someone who is signed in. In a path "me" stands for them. */
export class Call<Name extends string = string> extends OpenCall<Name> {
  readonly user: ApiUser;
  readonly session: ApiSession;
  readonly token: string;

  constructor(
    chat: Chat,
    incoming: Incoming,
    { user, session, token }: { user: ApiUser; session: ApiSession; token: string },
  ) {
    super(chat, incoming);
    this.user = user;
    this.session = session;
    this.token = token;
  }

  override part(name: Name) {
    const part = super.part(name);
    return name === 'user' && part === 'me' ? this.user.id : part;
  }
}
