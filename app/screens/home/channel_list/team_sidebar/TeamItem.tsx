/*
 * Draws one team in the sidebar, with its icon, a frame if it is the current one, and a badge for
 * what is new. Mentions take precedence over plain unread messages, both in the spoken label and
 * in the badge. The current team shows neither, as its news is in the channel list. A press hands
 * the team to `handleTeamChange`.
 */
import { keepPressed } from '@platform/navigation/keep_pressed';
import { useIntl } from 'react-intl';
import { Pressable, View } from 'react-native';
import { handleTeamChange } from '@/actions/remote/team';
import { Badge } from '@/components/Badge';
import { getRowLabel } from '@/components/channel/channel_item_label';
import { dimsOnPress } from '@/components/press_feedback';
import { TeamIcon } from '@/components/team/TeamIcon';
import type { TeamModel } from '@/database/models/team';
import { useServerUrl } from '@/hooks/server_context';
import { PerformanceMetricsManagerSingleton } from '@/managers/performance_metrics';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import type { TeamNews } from './observe_teams';

/**
 * The news is optional: a team without any counts as having no mentions and nothing unread.
 */
interface Props extends Partial<TeamNews> {
  team: TeamModel;
  /** Whether this is the current team. */
  selected: boolean;
}

/** The height of an item, including the space around it. */
export const TEAM_ITEM_HEIGHT = 60;

/** A press opens the team. It also works for the current one, since a switch to another may be in progress. */
export function TeamItem({ team, selected, mentions = 0, isUnread = false }: Props) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const serverUrl = useServerUrl();
  const { id, displayName, lastTeamIconUpdatedAt } = team;
  // The label names one kind of news at most. With 3 mentions and unread messages it tells of the
  // mentions alone.
  const news = selected ? { mentionsCount: 0 } : { mentionsCount: mentions, isUnread: isUnread && !mentions };
  const label = getRowLabel(useIntl(), { texts: [displayName], ...news });
  const open = () => {
    // A press on the current team is not measured as a switch, though the change below is still
    // requested.
    if (!selected) PerformanceMetricsManagerSingleton.startMetric('mobile_team_switch');
    void keepPressed(handleTeamChange(serverUrl, id));
  };
  // The badge is hidden from assistive technology because the button's label already tells the
  // news. Without mentions its value is -1, which shows as a dot without a number.
  return (
    <View style={[styles.item, selected && styles.selected]}>
      <Pressable
        role="button"
        aria-current={selected}
        aria-label={label}
        onPress={open}
        style={dimsOnPress(styles.icon)}
        testID={`team_sidebar.team_list.team_item.${id}`}
      >
        <TeamIcon displayName={displayName} id={id} lastIconUpdate={lastTeamIconUpdatedAt} selected={selected} />
      </Pressable>
      <Badge
        aria-hidden
        borderColor={theme.sidebarHeaderBg}
        style={badgePlace(mentions)}
        value={mentions || -1}
        visible={!selected && (mentions > 0 || isUnread)}
      />
    </View>
  );
}

/** The more digits the badge has, the further left it begins. */
function badgePlace(mentions: number) {
  // 110 mentions begin at 28, 10 to 99 at 30, and 1 to 9 at 31. The dot for unread messages is
  // smaller and sits further right and lower.
  if (mentions > 99) return { left: 28, top: 1 };
  if (mentions > 9) return { left: 30, top: 1 };
  return mentions > 0 ? { left: 31, top: 1 } : { left: 43, top: 3 };
}

/**
 * The height is 60 - 6 = 54, and the margins of 3 above and below bring it back to
 * `TEAM_ITEM_HEIGHT`. Changing one of them means changing the other.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ sidebarTextActiveBorder }) => ({
  item: { borderRadius: 10, height: TEAM_ITEM_HEIGHT - 6, marginVertical: 3, padding: 3, width: 54 },
  selected: { borderColor: sidebarTextActiveBorder, borderWidth: 3 },
  icon: { flex: 1 },
}));
