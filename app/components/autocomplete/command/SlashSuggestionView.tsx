import { useCallback, useEffect, useState } from 'react';
import { fetchSuggestions } from '@/actions/remote/command';
import { type CommandListProps, writeCommand } from '@/components/autocomplete/list_props';
import { SuggestionList } from '@/components/autocomplete/SuggestionList';
import { useSuggestions } from '@/components/autocomplete/use_suggestions';
import { IntegrationsManagerSingleton } from '@/managers/integrations_manager';
import type { ApiCommand, ApiCommandSuggestion } from '@/types/integration';
import { suggestCommands } from '@/utils/integration/slash_command';
import type { CommandScope } from './observe_command_scope';
import { SlashSuggestionItem } from './SlashSuggestionItem';
import { useAppCommandParser } from './use_app_command_parser';

type Props = CommandListProps & CommandScope;

/** Suggests the team's commands until the first blank. After it, suggests what the server says may follow. */
export function SlashSuggestionView(props: Props) {
  const { value, serverUrl, currentTeamId } = props;
  const commands = useCommands(serverUrl, currentTeamId);
  const parser = useAppCommandParser(props);
  const [word = ''] = value.split(' ', 1);
  const words = commands ? suggestCommands(word, commands, parser?.getSuggestionsBase(word)) : [];
  if (word === value) return <Rows {...props} rows={words} />;
  if (parser?.isAppCommand(value)) return null; // the server doesn't know the commands of apps
  // Choosing a suggestion replaces all that was typed. With the key, none is left from before the last finished word.
  return <NextSteps key={value.slice(0, value.lastIndexOf(' '))} {...props} meanwhile={words} />;
}

/** Returns undefined until the commands are loaded. */
function useCommands(serverUrl: string, teamId: string) {
  const [commands, setCommands] = useState<readonly ApiCommand[]>();
  useEffect(() => {
    let isWanted = true;
    void IntegrationsManagerSingleton.getManager(serverUrl)
      .fetchCommands(teamId)
      .then((fetched) => isWanted && setCommands(fetched));
    return () => {
      isWanted = false;
    };
  }, [serverUrl, teamId]);
  return commands;
}

function NextSteps({ meanwhile, ...props }: Props & { meanwhile: readonly ApiCommandSuggestion[] }) {
  const { value, serverUrl, currentTeamId, channelId, rootId } = props;
  const { rows } = useSuggestions(value, {
    search: useCallback(
      (text: string) => fetchSuggestions(serverUrl, text, { teamId: currentTeamId, channelId, rootId }),
      [serverUrl, currentTeamId, channelId, rootId],
    ),
    // Meanwhile the command itself is suggested, unless it has arguments: choosing it would delete them.
    arrange: (answer) => (answer ? (answer.found.suggestions ?? []) : /\s\S/.test(value) ? [] : meanwhile),
    isFinal: ({ error }) => !error,
  });
  return <Rows {...props} rows={rows} />;
}

function Rows({ rows, ...props }: Props & { rows: readonly ApiCommandSuggestion[] }) {
  return (
    <SuggestionList
      keyOf={({ Complete, Suggestion, Description }) => [Complete, Suggestion, Description].join('\n')}
      onCountChange={props.onCountChange}
      renderRow={(row) => <SlashSuggestionItem suggestion={row} onPress={() => writeCommand(props, row.Complete)} />}
      rows={rows}
      term={props.value}
      testID="autocomplete.slash_suggestion.flat_list"
    />
  );
}
