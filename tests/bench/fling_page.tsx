/** The browser's part of `fling`. */
import type { ReactNode } from 'react';
import { createRoot, type Root } from 'react-dom/client';
import { ReverseList } from '@/components/list/ReverseList';
import { PostList } from '@/components/post_list/PostList';
import { Screens } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { queryPostsById } from '@/database/queries/post';
import { signIn, start } from '../truth/device_page';
import { addPlainStyles, PlainPosts, readPlainPosts } from './plain_posts';
import { everydayPost, findPlace, pause, Surroundings } from './post_rows_page';

type Way = 'list' | 'plain';
type PlainPost = Awaited<ReturnType<typeof readPlainPosts>>[number];

const POSTS = 5000;
const FRAME = 1000 / 60;
/** The least that the flings must move the list, in px. Below that the finger has dragged it, not flung it. */
const LEAST_WAY = 8000;

let lists: Record<Way, ReactNode> | undefined;
let root: Root | undefined;
let missed = 0;
let nextFrame = 0;

export async function prepare(url: string) {
  await start();
  await signIn(url, 'bob');
  const { database, operator } = DatabaseManagerSingleton.getServerDatabaseAndOperator(url);
  const { channelId, users } = await findPlace(database);
  const written = Array.from({ length: POSTS }, (_, number) => everydayPost(number, channelId, users));
  await operator.handlePosts({ actionType: '', posts: written });
  const ids = written.map(({ id }) => id);
  const posts = await queryPostsById(database, ids, 'asc').fetch();
  const plain = await readPlainPosts(database, url, posts);
  lists = {
    list: (
      <Surroundings database={database} url={url}>
        <PostList posts={posts} channelId={channelId} location={Screens.CHANNEL} />
      </Surroundings>
    ),
    plain: <ReverseList data={plain} estimate={estimatePlain} keyOf={keyOfPlain} render={renderPlain} />,
  };
  addPlainStyles();
  const box = document.body.appendChild(document.createElement('div'));
  Object.assign(box.style, { display: 'flex', flexDirection: 'column', inset: '0', position: 'fixed' });
  root = createRoot(box);
}

const estimatePlain = ({ author }: PlainPost) => (author ? 80 : 50);
const keyOfPlain = ({ post }: PlainPost) => post.id;
const renderPlain = (post: PlainPost) => <PlainPosts posts={[post]} />;

/** Shows one of the two lists at its newest end, in place of the other. */
export async function show(way: Way) {
  root?.render(lists?.[way]);
  do await pause();
  while (!document.querySelector(way === 'plain' ? 'article.plain' : 'article:not(.plain)'));
  await pause();
}

export function startCounting() {
  missed = 0;
  let last: number | undefined;
  nextFrame = requestAnimationFrame(function count(now) {
    missed += Math.max(0, Math.round((now - (last ?? now)) / FRAME) - 1);
    last = now;
    nextFrame = requestAnimationFrame(count);
  });
}

/** Gives the number of frames that were missed since the start. */
export function stopCounting(): number {
  cancelAnimationFrame(nextFrame);
  const way = document.querySelector('[data-reversed]')?.scrollTop ?? 0;
  if (way < LEAST_WAY) throw new Error(`The list has moved by only ${way} px`);
  return missed;
}
