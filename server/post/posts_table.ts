import type { ApiPost } from '@/types/post';

const NONE: readonly ApiPost[] = [];

/** Posts by id, channel and thread, oldest first. Deleted ones stay: clients may ask for the posts next to them. */
export class PostsTable {
  readonly #byId = new Map<string, ApiPost>();
  readonly #byChannel = new Map<string, ApiPost[]>();
  readonly #byRoot = new Map<string, ApiPost[]>();

  /** Posts come in the order of their creation. */
  add(post: ApiPost) {
    this.#byId.set(post.id, post);
    append(this.#byChannel, post.channel_id, post);
    if (post.root_id) append(this.#byRoot, post.root_id, post);
  }

  get(id: string) {
    return this.#byId.get(id);
  }

  inChannel(channelId: string) {
    return this.#byChannel.get(channelId) ?? NONE;
  }

  repliesTo(rootId: string) {
    return this.#byRoot.get(rootId) ?? NONE;
  }
}

function append(lists: Map<string, ApiPost[]>, key: string, post: ApiPost) {
  const list = lists.get(key);
  if (list) list.push(post);
  else lists.set(key, [post]);
}
