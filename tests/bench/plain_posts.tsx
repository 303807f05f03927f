/**
 * Posts with the least that a page can do: three queries, plain elements and a style sheet. The measures compare the
 * app with them.
 */
import { buildAbsoluteUrl } from '@/actions/remote/file';
import { buildProfileImageUrlFromUser } from '@/actions/remote/profile';
import type { PostModel } from '@/database/models/post';
import type { ReactionModel } from '@/database/models/reaction';
import { oneOf, where } from '@/database/objects/conditions';
import type { Database } from '@/database/objects/database';
import { queryUsersById } from '@/database/queries/user';
import { pictureAddress } from '@/utils/file/picture_address';
import { glyphCharacter, ICON_FONT } from '@/utils/theme/icon_font';

/**
 * Runs two queries side by side; the caller's fetch of the posts is the third. The posts have to
 * come in the order in which they are drawn.
 */
export async function readPlainPosts(database: Database, url: string, posts: PostModel[]) {
  const [users, reactions] = await Promise.all([
    queryUsersById(
      database,
      posts.map(({ userId }) => userId),
    ).fetch(),
    database
      .get<ReactionModel>('Reaction')
      .query(where('post_id', oneOf(posts.map(({ id }) => id))))
      .fetch(),
  ]);
  return posts.map((post, index) => {
    // Only the first post of a run gets an author, and with it a header: of three in a row by one
    // person, the second and third get none. The first post of all has nothing before it, so it
    // gets one. An author who isn't stored leaves the post without a header.
    const author = post.userId === posts[index - 1]?.userId ? undefined : users.find(({ id }) => id === post.userId);
    const picture = author && pictureAddress(buildAbsoluteUrl(url, buildProfileImageUrlFromUser(url, author)));
    // Only the number is kept, as `PlainPosts` draws one kind of emoji for all reactions.
    return { post, author, picture, reactions: reactions.filter(({ postId }) => postId === post.id).length };
  });
}

/**
 * Made once, since creating a formatter costs far more than using it.
 */
const clock = new Intl.DateTimeFormat('en', { timeStyle: 'short' });

/**
 * Each post has to be one `article`: `open-channel` waits for the first of them, and `post-rows`
 * counts them.
 */
export const PlainPosts = ({ posts }: { posts: Awaited<ReturnType<typeof readPlainPosts>> }) =>
  posts.map(({ post, author, picture, reactions }) => (
    <article key={post.id} className={author ? 'plain first' : 'plain'}>
      {author && (
        <header>
          <img alt="" src={picture} />
          <i className="status">{glyphCharacter('circle-outline')}</i>
          <button type="button">{author.username}</button>
          <time>{clock.format(post.createAt)}</time>
        </header>
      )}
      <PlainText text={post.message} />
      {reactions > 0 && (
        <footer>
          <button type="button">{['😄 ', reactions]}</button>
          <button type="button">
            <i>{glyphCharacter('emoticon-plus-outline')}</i>
          </button>
        </footer>
      )}
    </article>
  ));

function PlainText({ text }: { text: string }) {
  const [, words, bold, link, emoji] = /^(.*?)(?:\*\*(.*)\*\*|((?:@|https:).*)|(:smile:))?$/.exec(text) ?? [];
  return (
    <div dir="auto">
      {words}
      {bold && <b>{bold}</b>}
      {link && <u>{link}</u>}
      {emoji && '😄'}
    </div>
  );
}

export function addPlainStyles() {
  const sheet = new CSSStyleSheet();
  // The left padding of 58px keeps the text clear of the picture, which ends at 16 + 32 = 48px.
  // Picture and status are positioned absolutely and so take no room in the header.
  sheet.replaceSync(`
    .plain { color: #3f4350; font: 16px OpenSans; padding: 3px 16px 3px 58px; position: relative }
    .plain.first { padding-top: 9px }
    .plain header, .plain footer { align-items: center; display: flex; gap: 6px }
    .plain img { border-radius: 16px; height: 32px; left: 16px; position: absolute; top: 13px; width: 32px }
    .plain i { font: 24px ${ICON_FONT} }
    .plain .status { font-size: 14px; left: 36px; position: absolute; top: 33px }
    .plain button { background: none; border: 0; font: 600 16px/24px OpenSans-SemiBold; padding: 0 }
    .plain time { font-size: 12px; opacity: 0.5 }
    .plain u { color: #386fe5; text-decoration: none }
    .plain footer button { background: #eee; border-radius: 4px; height: 32px; margin-top: 6px; padding: 0 6px }
  `);
  // Sets the whole list rather than adding to it, so a second call doesn't pile up sheets.
  document.adoptedStyleSheets = [sheet];
}
