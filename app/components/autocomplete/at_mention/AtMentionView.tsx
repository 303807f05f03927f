/*
 * Turns the typed term into rows of people, groups and special mentions, and writes the chosen one
 * into the text. useSuggestions runs the search and hands its answer to makeSections, whose
 * sections are then drawn row by row. Changes to users are observed separately and laid over the
 * rows when they are drawn, so they don't need another search.
 */
import { useCallback } from 'react';
import { searchMentions } from '@/actions/remote/mention_search';
import { changeHead, type MentionListProps } from '@/components/autocomplete/list_props';
import { SuggestionSections } from '@/components/autocomplete/SuggestionSections';
import { completeAtMention } from '@/components/autocomplete/terms';
import { useSuggestions } from '@/components/autocomplete/use_suggestions';
import { observeUserChanges, type UserChanges, withChange } from '@/components/user/user_changes';
import type { UserRowSettings } from '@/components/user/user_row_settings';
import { useDatabase } from '@/hooks/database_context';
import { useServerUrl } from '@/hooks/server_context';
import { useObserved } from '@/hooks/use_observed';
import { AtMentionItem, GroupMentionItem, SpecialMentionItem } from './MentionItems';
import { type Mentionable, makeSections } from './sections';

/**
 * One shared map, so that the fallback is the same object in every render.
 */
const NO_CHANGES: UserChanges = new Map();

interface Props extends MentionListProps {
  channelId?: string;
  searchedTeamId: string;
  useChannelMentions: boolean;
  useGroupMentions: boolean;
  isChannelConstrained: boolean;
  isTeamConstrained: boolean;
  currentUserId: string;
  settings: UserRowSettings;
}

/** Suggests people, groups, and special mentions such as "@all". */
export function AtMentionView(props: Props) {
  const { term, isSearch, isLow, channelId, useChannelMentions, currentUserId, settings, onCountChange } = props;
  const { rows, isSearching, keepQuietAfter } = useSuggestions(term, {
    search: useSearch(props),
    // A search field gets the plain list of members even if a channel is given, because both
    // conditions must hold.
    arrange: (answer) =>
      makeSections(term, answer, { isInChannel: !isSearch && Boolean(channelId), useChannelMentions }),
    isFinal: ({ stored }) => !stored,
    isComplete: (name) => name.endsWith(' '), // as after "Mention" on a profile
  });
  const [database, serverUrl] = [useDatabase(), useServerUrl()];
  const observeChanges = () => observeUserChanges(database, serverUrl);
  const changes = useObserved(observeChanges, [database, serverUrl], { fallback: NO_CHANGES });
  // The name is written into the text as it is, but passed on in lower case as the one to keep
  // quiet after.
  const onPress = (name: string) => {
    changeHead(props, (head) => completeAtMention(head, name, { isSearch }));
    keepQuietAfter(name.toLowerCase());
  };
  // The kinds have no common tag, so each is recognised by a field that the others lack. What is
  // neither a special mention nor a group is a user.
  const renderItem = (item: Mentionable) => {
    if ('completeHandle' in item) return <SpecialMentionItem mention={item} onPress={onPress} />;
    if ('memberCount' in item) return <GroupMentionItem group={item} onPress={onPress} />;
    // Only users with an `update_at` field get the observed changes. Other users are drawn as they
    // come.
    const user = 'update_at' in item ? withChange(item, changes) : item;
    return <AtMentionItem {...{ ...settings, currentUserId, onPress, user }} />;
  };
  return (
    <SuggestionSections
      {...{ term, isLow, isSearching, renderItem, onCountChange }}
      sections={rows}
      testID="autocomplete.at_mention.section_list"
    />
  );
}

/**
 * The callback stays the same until one of the values it uses changes. A value added to the
 * request must also be added to the dependencies, or the search would go on with an old one.
 */
function useSearch({ searchedTeamId: teamId, channelId, useGroupMentions, ...props }: Props) {
  const { isChannelConstrained, isTeamConstrained } = props;
  const serverUrl = useServerUrl();
  return useCallback(
    (term: string) =>
      searchMentions(serverUrl, term, { teamId, channelId, useGroupMentions, isChannelConstrained, isTeamConstrained }),
    [serverUrl, teamId, channelId, useGroupMentions, isChannelConstrained, isTeamConstrained],
  );
}
