/*
 * Lists possible continuations of an app's command. The text becomes a query only once the parser
 * recognises it as such a command, and the parser then produces the suggestions itself. Rows may
 * stand for users, channels or plain text, but choosing any of them writes the suggestion's
 * `Complete` text.
 */
import { useMemo } from 'react';
import { StyleSheet, View } from 'react-native';
import type { CommandSuggestion } from '@/actions/app_command/suggestion_rows';
import { type CommandListProps, writeCommand } from '@/components/autocomplete/list_props';
import { SuggestionList } from '@/components/autocomplete/SuggestionList';
import { ROW_PADDING } from '@/components/autocomplete/SuggestionRow';
import { ChannelItem } from '@/components/channel/ChannelItem';
import { UserItem } from '@/components/user/UserItem';
import { COMMAND_SUGGESTION_CHANNEL, COMMAND_SUGGESTION_USER } from '@/constants/apps';
import { useDelayedSearch } from '@/hooks/use_delayed_search';
import type { CommandScope } from './observe_command_scope';
import { SlashSuggestionItem } from './SlashSuggestionItem';
import { useAppCommandParser } from './use_app_command_parser';

/** Suggests how a command of an app may go on. */
export function AppSlashSuggestionView(props: CommandListProps & CommandScope) {
  const { value, onCountChange } = props;
  const parser = useAppCommandParser(props);
  // There is no query before the first blank: "/weather" gives none, and "/weather " gives one if
  // the parser knows the command. The parser travels with the text, so the search uses the same
  // one that accepted it.
  const query = useMemo(
    () => (value.includes(' ') && parser?.isAppCommand(value) ? { parser, value } : undefined),
    [parser, value],
  );
  const { result = [] } = useDelayedSearch(query, (asked) => asked.parser.getSuggestions(asked.value), 0);
  // Without a query the list is emptied at once, whatever the last search returned. A row's key is
  // the id of its user or channel, and its text if it has neither.
  return (
    <SuggestionList
      keyOf={(row) => (row.type && row.item?.id) || row.Suggestion}
      onCountChange={onCountChange}
      renderRow={(row) => <Row suggestion={row} onPress={() => writeCommand(props, row.Complete)} />}
      rows={query ? result : []}
      term={value}
      testID="app_slash_suggestion.list"
    />
  );
}

/**
 * A suggestion's type can be set while its item is missing. A user's row is then left out, and a
 * channel's row is an empty box. Types other than these two fall through to the plain row.
 */
function Row({ suggestion, onPress }: { suggestion: CommandSuggestion; onPress: () => void }) {
  if (suggestion.type === COMMAND_SUGGESTION_USER) {
    const testID = 'autocomplete.slash_suggestion.at_mention_item';
    const { item: user } = suggestion;
    return user && <UserItem {...{ user, testID }} onUserPress={onPress} padding={ROW_PADDING} showBadges />;
  }
  if (suggestion.type === COMMAND_SUGGESTION_CHANNEL) {
    const testID = 'autocomplete.slash_suggestion.channel_mention_item';
    const { item: channel } = suggestion;
    return (
      <View style={styles.channel}>
        {channel && <ChannelItem {...{ channel, onPress, testID }} isOnCenterBg showChannelName />}
      </View>
    );
  }
  return <SlashSuggestionItem suggestion={suggestion} onPress={onPress} />;
}

const styles = StyleSheet.create({ channel: { paddingHorizontal: ROW_PADDING } });
