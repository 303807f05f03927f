/** Creates the sentences about people who have joined or left a channel. */
import type { IntlShape } from 'react-intl';
import type { MarkdownScope } from '@/components/markdown/markdown_scope';
import { endsWithYou, postTypeMessages, systemMessages } from '@/components/post/system/activity_messages';
import { PostTypes } from '@/constants/post';
import { t } from '@/i18n/messages';
import type { ActivityType, MessageData } from '@/utils/post/user_activity';

const YOU = { id: t('combined_system_message.you'), defaultMessage: 'You' };
/** Follows "by", where many languages need another form of "you". */
const BY_YOU = { id: t('combined_system_message.you.actor'), defaultMessage: 'you' };
const SOMEONE = { id: t('channel_loader.someone'), defaultMessage: 'Someone' };
export const FIRST = { id: t('last_users_message.first'), defaultMessage: '{firstUser} and ' };

export interface Sentence {
  key: string;
  postType: ActivityType;
  /** At least one name. The current user comes first. */
  names: string[];
  namesReader: boolean;
  /** The person who added or removed the others, or "" while that isn't known. */
  actor: string;
}

interface Reading {
  intl: IntlShape;
  users: MarkdownScope['users'];
  currentUserId: string;
  currentUsername: string;
  showJoinLeave: boolean;
}

export function chooseSentences(messageData: readonly MessageData[], reading: Reading): Sentence[] {
  const { currentUserId, showJoinLeave } = reading;
  const shown = messageData.filter(
    ({ actorId, userIds }) => showJoinLeave || actorId === currentUserId || userIds.includes(currentUserId),
  );
  // Removals are combined in one sentence, even if several people made them.
  const removals = shown.filter(({ postType }) => postType === PostTypes.REMOVE_FROM_CHANNEL);
  const removed = [...new Set(removals.flatMap(({ userIds }) => userIds))];
  return shown
    .map((entry) => (entry === removals[0] ? { postType: entry.postType, userIds: removed } : entry))
    .filter((entry) => entry.userIds.length && !removals.slice(1).includes(entry))
    .map((entry) => sentenceOf(entry, reading))
    .map((one, at, all) =>
      all.findIndex(({ key }) => key === one.key) < at ? { ...one, key: `${one.key}-again` } : one,
    );
}

function sentenceOf({ postType, userIds, actorId = '' }: MessageData, reading: Reading): Sentence {
  const { intl, users, currentUserId, currentUsername } = reading;
  const isReader = (user: string) => user === currentUserId || user === currentUsername;
  const mentionOf = (user: string) => {
    const found = [...users.values()].find(({ id }) => id === user) ?? users.get(user);
    return found && `@${found.username}`;
  };
  const you = intl.formatMessage(YOU);
  const byYou = intl.messages[BY_YOU.id] ? intl.formatMessage(BY_YOU) : you.toLowerCase();
  const namesReader = userIds.some(isReader);
  const others = userIds
    .filter((user) => !isReader(user))
    .map((user) => mentionOf(user) ?? intl.formatMessage(SOMEONE));
  return {
    key: `${postType}-${actorId}`,
    postType,
    names: namesReader ? [you, ...others] : others,
    namesReader,
    actor: actorId && isReader(actorId) ? byYou : (mentionOf(actorId) ?? ''),
  };
}

/** The sentence with all its names, in Markdown. */
export function textOf(sentence: Sentence, intl: IntlShape): string {
  const { postType, names, actor } = sentence;
  const [firstUser, secondUser] = names;
  const [users, lastUser] = [names.slice(0, -1).join(', '), names.at(-1)];
  const end = names.length > 1 && endWithYou(sentence, intl);
  if (end) return `${intl.formatMessage(FIRST, { firstUser: users })}${lastUser} ${intl.formatMessage(end, { actor })}`;
  const values = { actor, firstUser, secondUser, users, lastUser };
  return intl.formatMessage(postTypeMessages[postType][formOf(sentence)], values);
}

/** What follows the names when they are only counted. */
export const endOf = (sentence: Sentence, intl: IntlShape) =>
  endWithYou(sentence, intl) ?? systemMessages[sentence.postType];

/** Gives nothing where the language says the same with the reader as without. */
function endWithYou({ postType, namesReader }: Sentence, { messages }: IntlShape) {
  const end = endsWithYou[postType];
  return namesReader && messages[end.id] ? end : undefined;
}

function formOf({ names, namesReader }: Sentence) {
  if (names.length === 1) return namesReader ? 'one_you' : 'one';
  return names.length === 2 ? 'two' : 'many_expanded';
}
