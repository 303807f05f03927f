import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { SearchBar } from '@/components/search/SearchBar';
import { TeamList } from '@/components/team/TeamList';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { popTopScreen } from '@/navigation/navigation';
import { getKeyboardAppearanceFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import type { ApiTeam } from '@/types/team';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  componentId: string;
  teams: readonly ApiTeam[];
  selectTeam: (teamId: string) => void;
}

const PAUSE_MS = 200;

/** Lets the user search and pick one of the given teams, and closes. */
export function TeamSelectorList({ componentId, teams, selectTeam }: Props) {
  const theme = useTheme();
  const faint = changeOpacity(theme.centerChannelColor, 0.72);
  const { term, setText } = useTermAfterPause();
  const pick = usePreventDoubleTap((teamId: string) => {
    selectTeam(teamId);
    void popTopScreen(componentId);
  });
  return (
    <View nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)} style={styles.screen}>
      <SearchBar
        autoCapitalize="none"
        autoFocus
        keyboardAppearance={getKeyboardAppearanceFromTheme(theme)}
        onChangeText={setText}
        placeholderTextColor={faint}
        searchIconColor={faint}
        testID="team_selector_list.search_bar"
      />
      <TeamList
        teams={teams.filter(({ display_name, name }) => display_name.includes(term) || name.includes(term))}
        onPress={pick}
      />
    </View>
  );
}

/** The last text that was typed. It changes when the user pauses typing. */
function useTermAfterPause() {
  const [text, setText] = useState('');
  const [term, setTerm] = useState('');
  useEffect(() => {
    const timer = setTimeout(() => setTerm(text), PAUSE_MS);
    return () => clearTimeout(timer);
  }, [text]);
  return { term, setText };
}

const styles = StyleSheet.create({ screen: { flex: 1, gap: 12, padding: 12 } });
