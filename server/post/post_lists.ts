/*
 * Answers requests for lists of posts: a channel's, its pinned ones, a thread's and those a user
 * has saved. Access is checked first, then an array of posts is filtered and cut to a page, and
 * list turns it into the answer. The cuts for channels and threads rely on arrays that run from
 * oldest to newest, whereas the answer's order runs the other way.
 */
import { canRead, readableChannel, readablePost } from '@server/channel/channel_access';
import { notFound } from '@server/http/answer';
import type { Call } from '@server/http/call';
import { routes } from '@server/http/router';
import { preferencesOf } from '@server/preference/preferences';
import { demandSelf } from '@server/role/roles';
import type { Store } from '@server/store';
import type { ApiPost, ApiPostList } from '@/types/post';
import { showPost } from './post_view';

export const postListRoutes = routes({
  'GET /channels/:channel/posts': (call) => {
    const { id } = readableChannel(call);
    const posts = call.store.posts.inChannel(id);
    // Replies are dropped before the page is cut, so a page is filled with posts that begin
    // threads.
    const shown = call.flag('collapsedThreads') ? posts.filter(({ root_id }) => !root_id) : posts;
    return call.query.has('since') ? changedSince(call, shown) : pageOf(call, shown);
  },
  'GET /channels/:channel/pinned': (call) => {
    const posts = call.store.posts.inChannel(readableChannel(call).id);
    return list(
      call,
      posts.filter(({ is_pinned, delete_at }) => is_pinned && !delete_at),
    );
  },
  'GET /posts/:post/thread': (call) => threadPage(call),
  'GET /users/:user/posts/flagged': (call) => {
    demandSelf(call.chat, call.user.id, call.part('user'));
    return savedPosts(call);
  },
});

/** All posts that have changed, including deleted ones. */
const changedSince = (call: Call, posts: readonly ApiPost[]) =>
  list(
    call,
    posts.filter(({ update_at }) => update_at > call.number('since')),
  );

/** The newest page, or the one on either side of a post. */
function pageOf(call: Call, all: readonly ApiPost[]) {
  const after = call.query.get('after');
  const before = call.query.get('before');
  // The time of the post to page from, or 0 without one. If both ids are given, after wins.
  const edge = timeOf(call.store, after || before);
  // Deleted posts go only after the edge is known, so a deleted post can still serve as the edge.
  const posts = all.filter(({ delete_at }) => !delete_at);
  const size = call.number('per_page', 60);
  const skipped = call.number('page') * size;

  const newer = posts.filter(({ create_at }) => create_at > edge);
  const older = edge && !after ? posts.filter(({ create_at }) => create_at < edge) : posts;
  // Pages back in time are counted from the end: of a to e with size 2, page 1 drops the last two
  // and takes b and c. After a, pages are counted from the edge onward, so page 0 is b and c, not
  // the newest two.
  const page = after ? newer.slice(skipped, skipped + size) : older.slice(0, older.length - skipped).slice(-size);
  const [first] = page;
  const last = page.at(-1);
  // The neighbours must follow the spread, because list sets both ids to empty. For the page d and
  // e, the previous post is c.
  return {
    ...list(call, page),
    prev_post_id: first ? (posts[posts.indexOf(first) - 1]?.id ?? '') : '',
    next_post_id: last ? (posts[posts.indexOf(last) + 1]?.id ?? '') : '',
  };
}

function timeOf(store: Store, postId: string | null) {
  if (!postId) return 0;
  const post = store.posts.get(postId);
  if (!post) throw notFound('post');
  return post.create_at;
}

/** The asked number of replies, and always the thread's first post as well. */
function threadPage(call: Call<'post'>): ApiPostList {
  const { store } = call;
  const { post } = readablePost(call);
  // Any post of a thread can be asked for; a reply leads to its root, and a post without a root
  // stands for itself.
  const root = store.posts.get(post.root_id) ?? post;
  const replies = store.posts.repliesTo(root.id).filter(({ delete_at }) => !delete_at);
  const from = call.number('fromCreateAt') || timeOf(store, call.query.get('fromPost'));
  const size = call.number('perPage') || replies.length;
  const down = call.query.get('direction') === 'down';
  const rest = from ? replies.filter(({ create_at }) => (down ? create_at > from : create_at < from)) : replies;
  // Upward, the replies nearest the edge are at the end: of 1, 2 and 3 with size 2, it starts at
  // index 1. Math.max prevents a negative start, which slice would count from the end.
  const page = down ? rest.slice(0, size) : rest.slice(Math.max(rest.length - size, 0));
  return { ...list(call, [root, ...page]), has_next: page.length < rest.length };
}

function savedPosts(call: Call<'user'>) {
  const { chat, store, query } = call;
  // A saved post is a preference that has the post's id as its name. Ids that lead to no post drop
  // out.
  const posts = preferencesOf(store, call.part('user'))
    .filter(({ category, value }) => category === 'flagged_post' && value === 'true')
    .flatMap(({ name }) => store.posts.get(name) ?? [])
    .filter((post) => {
      const channel = store.channels.get(post.channel_id);
      const team = query.get('team_id');
      const wanted = !query.get('channel_id') || query.get('channel_id') === channel?.id;
      // Access is checked at each reading, so saved posts vanish from the list once their channel
      // can't be read.
      if (!channel || post.delete_at || !wanted || !canRead(chat, call.user.id, channel)) return false;
      // Channels without a team pass whichever team is asked for.
      return !team || !channel.team_id || channel.team_id === team;
    })
    .sort((a, b) => b.create_at - a.create_at);
  return list(call, call.page(posts));
}

/** `order` lists the posts, newest first. `posts` also has the first posts of their threads. */
export function list({ store, user }: Call, posts: readonly ApiPost[]): ApiPostList {
  // Sorts a copy, since sort would reorder the caller's array.
  const sorted = [...posts].sort((a, b) => b.create_at - a.create_at);
  const roots = sorted.flatMap(({ root_id }) => store.posts.get(root_id) ?? []);
  // The set holds a root once, even if several of its replies are listed or it is listed itself.
  const shown = new Set([...sorted, ...roots]);
  return {
    order: sorted.map(({ id }) => id),
    posts: Object.fromEntries(Array.from(shown, (post) => [post.id, showPost(store, post, user.id)])),
    next_post_id: '',
    prev_post_id: '',
  };
}
