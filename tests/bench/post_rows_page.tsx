/** The browser's part of `post-rows`. */
import { type ReactNode, useLayoutEffect } from 'react';
import { createRoot } from 'react-dom/client';
import { PostView } from '@/components/post/PostView';
import { Preferences, Screens } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import type { PostModel } from '@/database/models/post';
import type { UserModel } from '@/database/models/user';
import type { Database } from '@/database/objects/database';
import { queryPostsById } from '@/database/queries/post';
import { queryAllUsers } from '@/database/queries/user';
import { DatabaseProvider } from '@/hooks/database_context';
import { ExtraKeyboardProvider } from '@/hooks/extra_keyboard';
import { ServerUrlProvider } from '@/hooks/server_context';
import { CustomThemeProvider } from '@/hooks/ThemeProvider';
import { usePostRows } from '@/hooks/use_post_rows';
import { LocaleProvider } from '@/hooks/user_locale';
import type { ApiPost } from '@/types/post';
import { signIn, start } from '../truth/device_page';
import { apiPost } from './api_post';
import { time } from './bare_database';
import { addPlainStyles, PlainPosts, readPlainPosts } from './plain_posts';

const POSTS = 60;
/** The browser still optimises the rows' code in the first third, so that fewer rounds would give a chance median. */
const ROUNDS = 41;
/** Time for pictures and whatever else follows, in ms. */
const PAUSE = 150;

/** Gives times in ms, one for each round. Every round has posts of its own, so that no text has been parsed before. */
export async function timePostRows(url: string): Promise<{ rows: number[]; plain: number[] }> {
  await start();
  await signIn(url, 'bob');
  const { database, operator } = DatabaseManagerSingleton.getServerDatabaseAndOperator(url);
  const { channelId, users } = await findPlace(database);
  addPlainStyles();

  // Both ways end in one `Shown`, which stops the clock. `plain` waits for its queries before it
  // gives the element; `rows` gives it at once and reads its data while mounted. Either way the
  // reading falls within the measured time.
  const ways: Record<'rows' | 'plain', (posts: PostModel[]) => Promise<ReactNode>> = {
    rows: async (posts) => (
      <Surroundings database={database} url={url}>
        <Rows posts={posts} />
      </Surroundings>
    ),
    plain: async (posts) => (
      <Shown>
        <PlainPosts posts={await readPlainPosts(database, url, posts)} />
      </Shown>
    ),
  };
  const times = { rows: [] as number[], plain: [] as number[] };
  // Counts on across rounds and ways: the first round gives posts 0 to 59 to `rows` and 60 to 119
  // to `plain`, and the next begins at 120.
  let first = 0;
  for (let round = 0; round < ROUNDS; round++) {
    // The ways take turns within a round, so that a browser that gets faster or slower over time
    // affects both alike.
    for (const way of ['rows', 'plain'] as const) {
      const posts = Array.from({ length: POSTS }, () => everydayPost(first++, channelId, users));
      // Stored before the clock starts, so writing isn't measured. The fetch below runs inside the
      // callback and is.
      await operator.handlePosts({ actionType: '', posts, prepareRecordsOnly: false });
      const page = queryPostsById(
        database,
        posts.map(({ id }) => id),
        'asc',
      );
      times[way].push(await timeShowing(async () => ways[way](await page.fetch())));
    }
  }
  return times;
}

export function Surroundings({ database, url, children }: { database: Database; url: string; children: ReactNode }) {
  return (
    <LocaleProvider locale="en">
      <DatabaseProvider database={database}>
        <ServerUrlProvider server={{ displayName: 'Harbour', url }}>
          <CustomThemeProvider theme={Preferences.THEMES.denim}>
            <ExtraKeyboardProvider>{children}</ExtraKeyboardProvider>
          </CustomThemeProvider>
        </ServerUrlProvider>
      </DatabaseProvider>
    </LocaleProvider>
  );
}

/**
 * Draws nothing until the hook has given its rows. `Shown` is mounted only then, so the clock runs
 * on while they are prepared.
 */
function Rows({ posts }: { posts: PostModel[] }) {
  const rows = usePostRows(posts);
  return (
    rows && (
      <Shown>
        {rows.map((row) => (
          <PostView key={row.post.id} row={row} location={Screens.CHANNEL} shouldRenderReplyButton />
        ))}
      </Shown>
    )
  );
}

/**
 * Shared by all showings, so only one may be under way at a time. `timeShowing` sets it anew for
 * each.
 */
let onShown = () => {};

function Shown({ children }: { children: ReactNode }) {
  // Runs once, when the children are in the document but before they are painted. The arrow
  // function looks `onShown` up at that moment.
  useLayoutEffect(() => onShown(), []);
  return children;
}

async function timeShowing(prepare: () => Promise<ReactNode>) {
  const box = document.body.appendChild(document.createElement('div'));
  // A fixed width makes the lines of both ways wrap within the same space.
  box.style.width = '390px';
  const root = createRoot(box);
  await pause();
  const taken = await time(async () => {
    // The function given to a promise runs at once, so `onShown` is in place before anything is
    // rendered.
    const shown = new Promise<void>((resolve) => {
      onShown = resolve;
    });
    // `render` only schedules the work, hence the wait for `shown` after it.
    root.render(await prepare());
    await shown;
    box.getBoundingClientRect(); // lays it out
  });
  // Guards against a good time for a screen that is empty or incomplete. Counting comes after the
  // clock has stopped.
  const count = box.querySelectorAll('article').length;
  if (count !== POSTS) throw new Error(`${count} posts were drawn`);
  // Lets late work of this showing end while it is still mounted, so that it doesn't run into the
  // next one.
  await pause();
  root.unmount();
  box.remove();
  return taken;
}

/**
 * A post as people write them: three in a row by each person. Some hold bold words, a mention, a link or an emoji, and
 * some have a reaction.
 */
export function everydayPost(number: number, channel_id: string, users: UserModel[]): ApiPost {
  const post = apiPost(number);
  // Starts over after the last user. With an empty list it gives undefined, which the callers
  // allow for.
  const userAt = (place: number) => users[place % users.length];
  const endings = [
    '',
    '**Bring it along.**',
    '',
    `@${userAt(number)?.username}`,
    '',
    'https://harbour.example/a',
    '',
    ':smile:',
  ];
  // Post 7 is by the user at 2, since 7 / 3 is rounded down, and ends in ":smile:".
  const user_id = userAt(Math.floor(number / 3))?.id ?? '';
  // Posts 0, 6, 12 and so on have one reaction, by their own author. That makes 10 in each batch
  // of 60.
  const reactions = number % 6 ? [] : [{ user_id, post_id: post.id, emoji_name: 'smile', create_at: 1 }];
  return {
    ...post,
    channel_id,
    user_id,
    message: post.message + endings[number % endings.length],
    metadata: { reactions },
  };
}

/**
 * Waits before each try, and tries without limit until the channel and five people who aren't bots
 * are stored. Having exactly five keeps the pattern of authors the same from run to run.
 */
export async function findPlace(database: Database): Promise<{ channelId: string; users: UserModel[] }> {
  await pause();
  const [channel] = await database.select<{ id: string }>(`select id from Channel where name = 'boats'`);
  const users = (await queryAllUsers(database).fetch()).filter(({ isBot }) => !isBot).slice(0, 5);
  return channel && users.length === 5 ? { channelId: channel.id, users } : findPlace(database);
}

export const pause = () => new Promise((resolve) => setTimeout(resolve, PAUSE));
