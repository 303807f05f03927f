/*
 * Sorts the people and groups that were found into titled sections, and adds the special mentions,
 * which are kept here and need no server. An answer may lag behind what is typed, so makeSections
 * compares its term with the current one and filters again where they differ. The helpers below it
 * decide what counts as a match.
 */
import type { FoundMentions } from '@/actions/remote/mention_search';
import type { Section } from '@/components/autocomplete/SuggestionSections';
import type { Answer } from '@/components/autocomplete/use_suggestions';
import type { GroupModel } from '@/database/models/group';
import type { UserModel } from '@/database/models/user';
import { t } from '@/i18n/messages';
import type { ApiUser } from '@/types/user';
import type { CatalogueText } from '@/utils/server/client_error';
import { searchForm } from '@/utils/text/latinise';
import { hasTrailingSpaces } from '@/utils/text/text';

type User = UserModel | ApiUser;
export type SpecialMention = CatalogueText & { completeHandle: string };
export type Mentionable = User | GroupModel | SpecialMention;

/**
 * Counts for those inside and those outside the channel separately, so a merged list can hold 40
 * of them besides the stored users.
 */
const USERS_PER_SECTION = 20;

const MEMBERS = { key: 'teamMembers', id: t('mobile.suggestion.members'), defaultMessage: 'Members' };
const IN_CHANNEL = { key: 'inChannel', id: t('suggestion.mention.users'), defaultMessage: 'Users' };
const GROUPS = { key: 'groups', id: t('suggestion.mention.groups'), defaultMessage: 'Group Mentions' };
const SPECIAL = { key: 'special', id: t('suggestion.mention.special'), defaultMessage: 'Special Mentions' };
const OUT_OF_CHANNEL = { key: 'outChannel', id: t('suggestion.mention.nonmembers'), defaultMessage: 'Not in Channel' };

const SPECIAL_MENTIONS: readonly SpecialMention[] = [
  { completeHandle: 'all', id: t('suggestion.mention.all'), defaultMessage: 'Notifies everyone in this channel' },
  {
    completeHandle: 'channel',
    id: t('suggestion.mention.channel'),
    defaultMessage: 'Notifies everyone in this channel',
  },
  {
    completeHandle: 'here',
    id: t('suggestion.mention.here'),
    defaultMessage: 'Notifies everyone online in this channel',
  },
];

/** Returns the sections that have rows. From an answer to an earlier term, only keeps what matches the current one. */
export function makeSections(
  term: string,
  answer: Answer<FoundMentions> | undefined,
  { isInChannel, useChannelMentions }: { isInChannel: boolean; useChannelMentions: boolean },
): Section<Mentionable>[] {
  const { inChannel = [], outOfChannel = [], stored = [], groups = [] } = answer?.found ?? {};
  // Also true while there is no answer. The lists are empty then, and filtering them changes
  // nothing.
  const isEarlier = answer?.term !== term;
  // The server ignores a blank at the end. Here it means that the first name is complete, so filter again.
  const narrow = (users: readonly User[]) =>
    isEarlier || hasTrailingSpaces(term) ? filterResults(users, term) : users;
  // Filtering comes before cutting. The other way round, a match in the 21st place of an earlier
  // answer would be lost.
  const inside = narrow(inChannel).slice(0, USERS_PER_SECTION);
  const outside = narrow(outOfChannel).slice(0, USERS_PER_SECTION);
  // Depends on the current term alone, so special mentions can appear before any answer.
  const hasSpecial = useChannelMentions && checkSpecialMentions(term);

  // Outside a channel, all people stand under one heading, and groups and special mentions are
  // left out. Unlike users, groups aren't filtered again for a blank at the end, only for an
  // earlier answer.
  const sections: Section<Mentionable>[] = isInChannel
    ? [
        { ...MEMBERS, data: narrow(stored) },
        { ...IN_CHANNEL, data: inside },
        {
          ...GROUPS,
          data: isEarlier ? groups.filter((group) => holds([group.name, group.displayName], term)) : groups,
        },
        { ...SPECIAL, data: hasSpecial ? SPECIAL_MENTIONS : [] },
        { ...OUT_OF_CHANNEL, data: outside },
      ]
    : [{ ...MEMBERS, data: [...narrow(stored), ...inside, ...outside] }];
  return sections.filter(({ data }) => data.length);
}

/**
 * One matching handle brings up all three mentions: "he" fits "here", and the section still lists
 * "all" and "channel" too. The comparison is case-sensitive, and an empty term fits every handle.
 */
const checkSpecialMentions = (term: string) =>
  SPECIAL_MENTIONS.some(({ completeHandle }) => completeHandle.startsWith(term));

const filterResults = (users: readonly User[], term: string) =>
  users.filter((user) => holds([user.username, user.nickname, ...fullNamesOf(user), user.email], term));

/**
 * Stored users and those from the server spell these fields differently. Both orders are returned
 * so that a term may begin with either name: "anna n" is found in the first form and "nagy a" in
 * the second. The third serves names written without a blank.
 */
function fullNamesOf(user: User) {
  const [first, last] = 'firstName' in user ? [user.firstName, user.lastName] : [user.first_name, user.last_name];
  return [`${first} ${last}`, `${last} ${first}`, `${last}${first}`]; // Nagy Anna, 山田花子
}

/**
 * The term may stand anywhere in a text, not just at its start. Both sides go through searchForm,
 * so they are compared in the same form, and missing or empty texts are skipped.
 */
const holds = (texts: readonly (string | undefined)[], term: string) =>
  texts.some((text) => text && searchForm(text).includes(searchForm(term)));
