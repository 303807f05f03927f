/*
 * Shows the searched team as a button and lets the user choose another in a bottom sheet. The
 * choice is not kept here: it goes to `setTeamId`, and the button changes when the owner passes a
 * new `teamId`. "All teams" is no real team but a row made here under `ALL_TEAMS_ID`, and it is
 * offered only if `crossTeamSearchEnabled` is set.
 */
import { useIntl } from 'react-intl';
import { Pressable, Text } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { BottomSheetContent } from '@/components/sheet/BottomSheetContent';
import { TeamList } from '@/components/team/TeamList';
import { ITEM_HEIGHT } from '@/components/team/TeamListItem';
import { TITLE_HEIGHT } from '@/constants/bottom_sheet';
import { ALL_TEAMS_ID } from '@/constants/team';
import { useIsTablet } from '@/hooks/device';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { bottomSheet, dismissBottomSheet } from '@/navigation/navigation';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { bottomSheetSnapPoint } from '@/utils/device';
import { changeOpacity } from '@/utils/theme/color';

export interface TeamPickerProps {
  /**
   * The real teams only, except in `BottomSheetTeamList`, which is given the row for all teams as
   * well.
   */
  teams: readonly { id: string; displayName: string }[];
  teamId: string;
  setTeamId: (teamId: string) => void;
  crossTeamSearchEnabled: boolean;
}

/** Shows which team is searched. A press opens the selection. Hidden if the user has only one team. */
export function TeamPicker({ teams, teamId, setTeamId, crossTeamSearchEnabled }: TeamPickerProps) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const title = formatMessage({ id: t('mobile.search.team.select'), defaultMessage: 'Select a team to search' });
  const allTeams = {
    id: ALL_TEAMS_ID,
    displayName: formatMessage({ id: t('mobile.search.team.all_teams'), defaultMessage: 'All teams' }),
  };

  const open = usePreventDoubleTap(() => {
    const rows = crossTeamSearchEnabled ? [allTeams, ...teams] : teams;
    void bottomSheet({
      closeButtonId: 'close-team_list',
      // The content holds the values from the time of the press, so a later change of `teamId`
      // does not move the selection in an open sheet.
      renderContent: () => (
        <BottomSheetTeamList {...{ title, teamId, setTeamId, crossTeamSearchEnabled }} teams={rows} />
      ),
      snapPoints: snapPointsFor(teams.length, { hasAllTeams: crossTeamSearchEnabled }),
      theme,
      title,
    });
  });

  // Looks among all teams even when they are not offered, so the name is found for every valid
  // `teamId`. An id that is not in the list hides the button.
  const shown = [allTeams, ...teams].find(({ id }) => id === teamId);
  if (!shown || teams.length < 2) return null;
  return (
    <Pressable
      role="button"
      aria-label={`${title}: ${shown.displayName}`}
      onPress={open}
      style={dimsOnPress(styles.picker)}
      testID="team_picker.button"
    >
      <Text numberOfLines={1} style={styles.name}>
        {shown.displayName}
      </Text>
      <GlimmarkIcon name="menu-down" size={24} style={styles.glyph} />
    </Pressable>
  );
}

const TEAMS_AT_FIRST = 3;

/**
 * Makes the sheet as tall as its rows, up to three teams and the row for all teams. Two teams with
 * that row give 3 rows and no further step. Five teams with it give 4 rows, and the sheet can then
 * be pulled up to 80% to reach the others.
 */
function snapPointsFor(teamCount: number, { hasAllTeams }: { hasAllTeams: boolean }) {
  const rows = Math.min(teamCount, TEAMS_AT_FIRST) + (hasAllTeams ? 1 : 0);
  const height = bottomSheetSnapPoint(rows, ITEM_HEIGHT) + 2 * TITLE_HEIGHT;
  return teamCount > TEAMS_AT_FIRST ? [1, height, '80%'] : [1, height];
}

/**
 * The row for all teams comes first in `teams` when it is offered, which is why the separator
 * after the first item depends on the same flag.
 */
function BottomSheetTeamList(props: TeamPickerProps & { title: string }) {
  const choose = usePreventDoubleTap((teamId: string) => {
    props.setTeamId(teamId);
    void dismissBottomSheet();
  });
  return (
    <BottomSheetContent showButton={false} showTitle={!useIsTablet()} title={props.title} testID="search.team_list">
      <TeamList
        hideIcon
        onPress={choose}
        selectedTeamId={props.teamId}
        separatorAfterFirstItem={props.crossTeamSearchEnabled}
        teams={props.teams}
      />
    </BottomSheetContent>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  picker: { alignItems: 'center', flexDirection: 'row', flexShrink: 1, marginLeft: 'auto', minHeight: 40 },
  name: { ...typography('Body', 75), color: centerChannelColor, flexShrink: 1 },
  glyph: { color: changeOpacity(centerChannelColor, 0.56) },
}));
