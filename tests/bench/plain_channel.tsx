/** A channel's screen with the least that a page can do. `open-channel` compares the app with it. */
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { fetchPosts } from '@/actions/remote/post';
import { General } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { setCurrentChannelId } from '@/database/operator/system_values';
import { queryPostsChunk } from '@/database/queries/post';
import { glyphCharacter } from '@/utils/theme/icon_font';
import { signIn, start } from '../truth/device_page';
import { addPlainStyles, PlainPosts, readPlainPosts } from './plain_posts';
import { findPlace } from './post_rows_page';

type Posts = Awaited<ReturnType<typeof readPlainPosts>>;

/**
 * Everything that needs the network comes before the button is drawn, so a tap on it measures only
 * the database and the DOM.
 */
export async function prepare(url: string) {
  await start();
  await signIn(url, 'bob');
  const { database, operator } = DatabaseManagerSingleton.getServerDatabaseAndOperator(url);
  const { channelId } = await findPlace(database);
  await fetchPosts(url, channelId);
  addPlainStyles();

  async function open() {
    // The channel's id is written first and waited for, so this write counts towards the time of a
    // visit.
    await setCurrentChannelId(operator, channelId);
    const page = queryPostsChunk(database, channelId, {
      earliest: 0,
      latest: Number.MAX_SAFE_INTEGER,
      limit: General.POST_CHUNK_SIZE,
    });
    // Turned round before the authors are looked up, because `readPlainPosts` compares each post
    // with the one before it to decide which gets a header.
    return readPlainPosts(database, url, (await page.fetch()).reverse());
  }
  const close = () => setCurrentChannelId(operator, '');
  createRoot(document.body.appendChild(document.createElement('div'))).render(<Screens {...{ open, close }} />);
}

const ACTIONS = ['at', 'slash-forward-box-outline', 'paperclip', 'image-outline', 'camera-outline', 'send'] as const;
/**
 * `open-channel` finds the row by the exact text of `name` and the way back by a button called
 * `back`, so these have to match what it looks for.
 */
const TEXTS = { name: 'Boats', back: 'Back', members: '24 members' };

/**
 * Without posts this is the list, with them the channel. The button stays until `open` has ended,
 * so the first `article` appears together with all posts. On the way back the posts go only once
 * `close` has written the id.
 */
function Screens({ open, close }: { open: () => Promise<Posts>; close: () => Promise<unknown> }) {
  const [posts, setPosts] = useState<Posts>();
  if (!posts) {
    return (
      <button type="button" onClick={() => open().then(setPosts)}>
        {TEXTS.name}
      </button>
    );
  }
  // The reversed column has a single child: it starts scrolled to its end, where the last posts
  // are, while the posts inside keep their order.
  return (
    <div style={{ display: 'flex', flexDirection: 'column', inset: 0, position: 'fixed' }}>
      <header className="plain">
        <button type="button" onClick={() => close().then(() => setPosts(undefined))}>
          {TEXTS.back}
        </button>
        <h1>{TEXTS.name}</h1>
        {TEXTS.members}
      </header>
      <div style={{ display: 'flex', flex: 1, flexDirection: 'column-reverse', overflow: 'auto' }}>
        <div>
          <PlainPosts posts={posts} />
        </div>
      </div>
      <textarea />
      <footer className="plain">
        {ACTIONS.map((name) => (
          <i key={name}>{glyphCharacter(name)}</i>
        ))}
      </footer>
    </div>
  );
}
