/*
 * Connects the options sheet of one post with live data: the post's menu, the recent reactions and
 * the bindings that apps offer for that server. Of the incoming props, `database` and `post`
 * choose what is observed, and the rest travels on as `opening` to the calculation of the rights.
 */
import type { ComponentProps } from 'react';
import { AppBindingLocations } from '@/constants/apps';
import type { Database } from '@/database/objects/database';
import { observeRecentReactions } from '@/database/queries/system';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { AppsManagerSingleton } from '@/managers/apps_manager';
import { type ListedPost, observePostMenu } from './observe_post_menu';
import { PostOptionsView } from './PostOptionsView';
import type { Opening } from './post_rights';

interface Given extends Opening {
  database: Database;
  post: ListedPost;
}

const Observed = withObservables([], ({ database, post, ...opening }: Given) => ({
  menu: observePostMenu(database, post, opening),
  recentReactions: observeRecentReactions(database),
  bindings: AppsManagerSingleton.observeBindings(opening.serverUrl, AppBindingLocations.POST_MENU_ITEM),
}))(PostOptionsView);

type Props = Omit<ComponentProps<typeof Observed>, 'serverUrl'> & { serverUrl?: string };

/**
 * The server of the surrounding context stands in only if the caller names none, so the rights and
 * the apps' bindings are asked for the same server.
 */
export function PostOptions({ serverUrl, ...props }: Props) {
  const activeServerUrl = useServerUrl();
  return <Observed {...props} serverUrl={serverUrl ?? activeServerUrl} />;
}
