/** The browser's part of `store-posts`. */
import { WorkerEngine } from '@/database/engine/worker_engine';
import { ServerDataOperator } from '@/database/operator/server_operator';
import { apiPost } from './api_post';
import { insertionsOf, openServerDatabase, time } from './bare_database';

const POSTS = 10_000;
const TABLES = ['Post', 'PostsInChannel'];

/** One engine for all runs, since a new worker would be slow at first. */
const engine = new WorkerEngine(() => {});

/** The milliseconds that new posts take through the operator, and their rows sent to the engine in one call. */
export async function timeStoringPosts() {
  const ours = await openServerDatabase(engine, 'operator.db');
  const posts = Array.from({ length: POSTS }, (_, i) => apiPost(i));
  const order = posts.map(({ id }) => id).reverse();
  const operator = new ServerDataOperator(ours);
  const operatorTime = await time(() =>
    operator.handlePosts({ posts, order, actionType: 'RECEIVED_IN_CHANNEL', prepareRecordsOnly: false }),
  );
  const operations = await insertionsOf(ours, TABLES);
  await ours.delete();

  const bare = await openServerDatabase(engine, 'engine.db');
  const engineTime = await time(() => bare.call('batch', operations));
  await bare.delete();
  return { operatorTime, engineTime };
}
