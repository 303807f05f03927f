/** What a device's store holds, in the same words in which `picture.ts` tells what a server says. */
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getIsCRTEnabled } from '@/database/queries/crt';
import { NEWS, type Picture, type Stretch } from './picture';

export const FOLLOWED = 'select id from Thread where is_following and reply_count > 0';

/** The threads of which the device has answers, also while threads aren't collapsed. */
export const BEGUN = 'select root_id from PostsInThread';

const ME = "(select json_extract(value, '$') from System where id = 'currentUserId')";

const OPEN = "(select json_extract(value, '$') from System where id = 'currentChannelId')";

export const storeOf = (url: string) => DatabaseManagerSingleton.getServerDatabaseAndOperator(url).database;

export const readRows = async (url: string, sql: string, args: string[] = []) =>
  (await storeOf(url).select(sql, args)).map((row) => Object.values(row).join(' '));

/** What the store holds, to be compared with `askPicture`. */
export async function readPicture(url: string): Promise<Picture> {
  const read = (sql: string) => readRows(url, sql);
  const isCollapsed = await getIsCRTEnabled(storeOf(url));
  return {
    config: await read("select value from Config where id in ('CollapsedThreads', 'SiteName') order by id"),
    me: await read(`select notify_props ->> 'mention_keys' || ' |', roles, status from User where id = ${ME}`),
    roles: await read(`
      select name, permissions from Role r where exists (select 1
        from (select roles from User where id = ${ME} union select roles from MyTeam union select roles from MyChannel)
        where ' ' || roles || ' ' like '% ' || r.name || ' %')
      order by 1`),
    groups: await read(`
      select 'me' as owner, g.name from GroupMembership m join "Group" g on g.id = m.group_id where m.user_id = ${ME}
      union select t.name, g.name from GroupTeam l join "Group" g on g.id = l.group_id join Team t on t.id = l.team_id
      order by 1, 2`),
    teams: await read('select t.name, t.display_name, m.roles from MyTeam m join Team t using (id) order by 1'),
    channels: await read(`
      select coalesce(t.name, '-'), c.name, c.display_name || ' |', c.type, i.header || ' |',
        case when c.id = ${OPEN} then 'open' else
          cast(case when m.is_unread then m.message_count else 0 end as int) || ' unread ' ||
          cast(m.mentions_count as int) || ' mentions' end,
        json_extract(s.notify_props, '$.mark_unread')
      from MyChannel m join Channel c using (id) join ChannelInfo i using (id) join MyChannelSettings s using (id)
      left join Team t on t.id = c.team_id where c.delete_at = 0 order by 1, 2`),
    categories: await read(`
      select t.name, k.type, k.display_name || ':', coalesce(
        (select group_concat(name, ' ') from (
          select c.name from CategoryChannel p join Channel c on c.id = p.channel_id
          where p.category_id = k.id and c.delete_at = 0 order by p.sort_order)), '')
      from Category k join Team t on t.id = k.team_id order by t.name, k.sort_order`),
    preferences: await read('select category, name, value from Preference order by 1, 2'),
    threads: isCollapsed
      ? await read(`
          select t.id, cast(t.reply_count as int) || ' replies', cast(t.unread_replies as int) || ' unread', cast(t.unread_mentions as int) || ' mentions',
            coalesce((select group_concat(team_id) from ThreadsInTeam where thread_id = t.id and c.team_id <> ''), '')
          from Thread t join Post p using (id) join Channel c on c.id = p.channel_id
          where t.is_following and t.reply_count > 0 and c.delete_at = 0 order by t.id`)
      : [],
    emojis: await read(`select name from CustomEmoji where name like '${NEWS}%' order by 1`),
    bookmarks: await read(`
      select c.name, cast(b.sort_order as int), b.display_name from ChannelBookmark b join Channel c on c.id = b.channel_id
      where c.name like '${NEWS}%' and c.delete_at = 0 and b.delete_at = 0 order by 1, 2`),
    members: await read(`
      select c.name, m.user_id from ChannelMembership m join Channel c on c.id = m.channel_id
      where c.name like '${NEWS}%' and c.delete_at = 0 order by 1, 2`),
  };
}

const POST = `p.id || ' ' || p.message || ' ' || p.is_pinned || coalesce((select group_concat(mark, '') from (
    select ' ' || emoji_name || ' ' || user_id as mark from Reaction where post_id = p.id
    union all select ' acknowledged ' || (value ->> 'user_id') from json_each(p.metadata, '$.acknowledgements')
    order by 1)), '') as post`;
const IS_SHOWN = "p.delete_at = 0 and p.id <> p.pending_post_id and p.type <> 'system_ephemeral'";

/**
 * Each stretch of time of which a channel's posts are all stored, and the answers in each thread from where its list
 * begins. Messages that the server hasn't taken are left out. With `since`, the answers are those that have come since,
 * in whatever thread.
 */
export async function readStretches(url: string, since?: number): Promise<Stretch[]> {
  const isCollapsed = await getIsCRTEnabled(storeOf(url));
  const shown = await storeOf(url).select<{ channelId: string; earliest: number; latest: number; post: string | null }>(
    `select w.channel_id as channelId, w.earliest, w.latest, ${POST}
     from PostsInChannel w join MyChannel m on m.id = w.channel_id join Channel c on c.id = m.id
     left join Post p on p.channel_id = c.id and p.create_at between w.earliest and w.latest and ${IS_SHOWN}
       ${isCollapsed ? "and p.root_id = ''" : ''}
     where c.delete_at = 0 order by p.create_at`,
  );
  const answers = await (since ? readNewAnswers(url, since) : readThreads(url));
  const stretches = new Map<string, Stretch>();
  for (const { post, ...place } of [...shown, ...answers]) {
    const key = JSON.stringify(place);
    const stretch = stretches.get(key) ?? { ...place, posts: [] };
    stretches.set(key, { ...stretch, posts: post ? [...stretch.posts, post] : [] });
  }
  return [...stretches.values()];
}

type Answer = { rootId: string; earliest?: number; post: string | null };

const readNewAnswers = (url: string, since: number) =>
  storeOf(url).select<Answer>(
    `select p.root_id as rootId, ${POST} from Post p join Channel c on c.id = p.channel_id
     where ${IS_SHOWN} and c.delete_at = 0 and p.root_id <> '' and p.create_at > ${since} order by p.create_at`,
  );

/** What shows in each thread when one scrolls up as far as the device has its answers. */
const readThreads = (url: string) =>
  storeOf(url).select<Answer>(
    `select r.id as rootId, w.earliest, ${POST}
     from (select root_id, earliest, max(latest) from PostsInThread group by root_id) w
     join Post r on r.id = w.root_id join MyChannel m on m.id = r.channel_id join Channel c on c.id = m.id
     left join Post p on p.root_id = r.id and p.create_at >= w.earliest and ${IS_SHOWN}
     where c.delete_at = 0 and r.delete_at = 0 order by p.create_at`,
  );

/** Those of the posts that others see too. */
export const readPosts = (url: string, ids: string[]) =>
  readRows(
    url,
    `select ${POST} from json_each(?) l join Post p on p.id = l.value where ${IS_SHOWN} order by p.create_at`,
    [JSON.stringify(ids)],
  );

/** The messages of the saved posts, as far as the user is in their channels. */
export const readSaved = (url: string) =>
  readRows(
    url,
    `select p.id, p.message from Preference s join Post p on p.id = s.name join MyChannel m on m.id = p.channel_id
     where s.category = 'flagged_post' and p.delete_at = 0 order by 1`,
  );
