import type { IntlShape } from 'react-intl';
import { PostTypes } from '@/constants/post';
import { t } from '@/i18n/messages';
import { fromAutoResponder, isSystemMessage, postUserDisplayName } from '@/utils/post/post';
import { formatTimeOfDay } from '@/utils/time/time_text';
import { getUserTimezone } from '@/utils/user/user';
import type { PostRow } from './post_row';

export const SYSTEM = { id: t('post_info.system'), defaultMessage: 'System' };

/**
 * Whether to show the post as a system message. A bot's message that only the user can see, such as the answer of an
 * app, isn't one and has the bot's name.
 */
export const isBySystem = ({ post, author }: PostRow): boolean =>
  isSystemMessage(post) && !(post.type === PostTypes.EPHEMERAL && author?.isBot);

/** Whether "System" stands in place of the author's name. An automatic reply has the name of whom it is from. */
export const isNamedSystem = (row: PostRow): boolean => isBySystem(row) && !fromAutoResponder(row.post);

export const authorNameOf = ({ post, author, settings }: PostRow): string =>
  postUserDisplayName(post, {
    author,
    teammateNameDisplay: settings.teammateNameDisplay,
    enablePostUsernameOverride: settings.enablePostUsernameOverride,
  });

/** What a screen reader calls the post: its author and time, also where a post doesn't repeat them. */
export function postLabel(intl: IntlShape, row: PostRow): string {
  const name = isNamedSystem(row) ? intl.formatMessage(SYSTEM) : authorNameOf(row);
  const { isMilitaryTime } = row.settings;
  const time = formatTimeOfDay(intl, row.post.createAt, { timezone: getUserTimezone(row.currentUser), isMilitaryTime });
  return `${name}, ${time}`;
}
