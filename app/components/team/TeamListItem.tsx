/*
 * Draws one row with an optional icon, a name and a check mark, for teams whose fields come in
 * either of two spellings. `describe` first brings both spellings to one shape, which the icon and
 * the text then share. Whether `selectedTeamId` is defined decides if the row acts as a radio
 * button or a plain button, and a press hands the team's id to `onPress`.
 */
import { Pressable, Text, View } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { TeamIcon } from './TeamIcon';

/** A team from the database or the server, or another entry with a name in the same list. */
export type TeamEntry = { id: string } & (
  | { displayName: string; lastTeamIconUpdatedAt?: number }
  | { display_name: string; last_team_icon_update?: number }
);

export interface TeamListItemProps {
  team: TeamEntry;
  onPress: (teamId: string) => void;
  /** The id of the team with the check mark, or "". If undefined, the rows are simple buttons. */
  selectedTeamId?: string;
  /**
   * This colour and the two below replace the theme's colours only where they are given.
   */
  textColor?: string;
  iconTextColor?: string;
  iconBackgroundColor?: string;
  hideIcon?: boolean;
}

/**
 * The row's style uses this very constant, so code that computes with it stays in step with the
 * drawn height.
 */
export const ITEM_HEIGHT = 56;

export function TeamListItem({ team, onPress, selectedTeamId, hideIcon = false, ...colors }: TeamListItemProps) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const { displayName, lastIconUpdate } = describe(team);
  const isSelected = team.id === selectedTeamId;
  // Tests for undefined and not for a falsy value: "" still makes every row a radio button, and an
  // entry with the id "" is then the checked one.
  const isChoice = selectedTeamId !== undefined;
  const testID = `team_list.team_list_item.${team.id}`;
  return (
    <Pressable
      role={isChoice ? 'radio' : 'button'}
      aria-checked={isChoice ? isSelected : undefined}
      onPress={() => onPress(team.id)}
      style={dimsOnPress(styles.row)}
      testID={testID}
    >
      {!hideIcon && (
        <View style={styles.icon}>
          <TeamIcon
            id={team.id}
            displayName={displayName}
            lastIconUpdate={lastIconUpdate}
            textColor={colors.iconTextColor ?? theme.centerChannelColor}
            backgroundColor={colors.iconBackgroundColor ?? changeOpacity(theme.centerChannelColor, 0.16)}
            testID={`${testID}.team_icon`}
          />
        </View>
      )}
      <Text numberOfLines={1} style={[styles.name, colors.textColor !== undefined && { color: colors.textColor }]}>
        {displayName}
      </Text>
      {isSelected && <GlimmarkIcon name="check" size={24} color={theme.buttonBg} testID={`${testID}.selected`} />}
    </Pressable>
  );
}

/**
 * `in` also finds properties inherited from a prototype, so an instance of a class is recognised
 * like a plain object.
 */
const describe = (team: TeamEntry) =>
  'displayName' in team
    ? { displayName: team.displayName, lastIconUpdate: team.lastTeamIconUpdatedAt }
    : { displayName: team.display_name, lastIconUpdate: team.last_team_icon_update };

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  row: { alignItems: 'center', borderRadius: 4, flexDirection: 'row', gap: 16, height: ITEM_HEIGHT, width: '100%' },
  icon: { height: 40, width: 40 },
  name: { ...typography('Body', 200), color: centerChannelColor, flex: 1 },
}));
