/*
 * Draws the bar above the threads, with two tabs and a button that marks all of the team's threads
 * as read. The chosen tab belongs to the parent, which is told of a press through `setTab`. The
 * button first asks for confirmation, and just the agreeing answer sends the request.
 */
import { type IntlShape, useIntl } from 'react-intl';
import { Alert, Pressable, View } from 'react-native';
import { updateTeamThreadsAsRead } from '@/actions/remote/thread_reading';
import { dimsOnPress } from '@/components/press_feedback';
import { SelectButton } from '@/components/SelectButton';
import type { GlobalThreadsTab } from '@/database/queries/system';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { alertFailedChange } from '@/utils/alerts';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  tab: GlobalThreadsTab;
  setTab: (tab: GlobalThreadsTab) => void;
  teamId: string;
  /**
   * At 0 the dot goes away and the button is disabled and paler.
   */
  unreadsCount: number;
}

/**
 * `as const` keeps the names as literal types, so that they fit the parameter of `setTab`.
 */
const TABS = [
  { name: 'all', label: { id: t('global_threads.allThreads'), defaultMessage: 'All Your Threads' } },
  { name: 'unreads', label: { id: t('global_threads.unreads'), defaultMessage: 'Unreads' } },
] as const;

export function Header({ tab, setTab, teamId, unreadsCount }: Props) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const styles = getStyleSheet(useTheme());
  // Runs after the user has agreed. The outcome goes to `alertFailedChange` along with the label
  // of the action. `MARK_ALL` is declared further down, which works because it is read when the
  // component renders, after the module has been evaluated.
  const markAll = async () => alertFailedChange(intl, await updateTeamThreadsAsRead(serverUrl, teamId), MARK_ALL);
  // The guard is on opening the question, so that two quick taps don't put one alert on top of
  // another.
  const markAllRead = usePreventDoubleTap(() => askToMarkAll(intl, markAll));
  // The dot is tested with `> 0`, which yields false for none; a bare 0 would be drawn as text
  // inside the button.
  return (
    <View style={styles.header}>
      <View role="tablist" style={styles.tabs}>
        {TABS.map(({ name, label }) => (
          <SelectButton
            key={name}
            text={intl.formatMessage(label)}
            selected={name === tab}
            onPress={() => setTab(name)}
          >
            {name === 'unreads' && unreadsCount > 0 && <View style={styles.dot} testID="global_threads.unreads.dot" />}
          </SelectButton>
        ))}
      </View>
      <Pressable
        role="button"
        aria-label={intl.formatMessage(MARK_ALL)}
        disabled={!unreadsCount}
        onPress={markAllRead}
        style={dimsOnPress(styles.markAll)}
      >
        <GlimmarkIcon name="playlist-check" size={28} style={unreadsCount ? styles.glyph : styles.dullGlyph} />
      </Pressable>
    </View>
  );
}

/**
 * Returns as soon as the question is up. “Cancel” has no handler, so choosing it changes nothing.
 */
function askToMarkAll({ formatMessage }: IntlShape, onPress: () => void) {
  Alert.alert(formatMessage(QUESTION), formatMessage(EXPLANATION), [
    { text: formatMessage({ id: t('global_threads.markAllRead.cancel'), defaultMessage: 'Cancel' }), style: 'cancel' },
    { text: formatMessage({ id: t('global_threads.markAllRead.markRead'), defaultMessage: 'Mark read' }), onPress },
  ]);
}

const MARK_ALL = { id: t('global_threads.markAllRead.label'), defaultMessage: 'Mark all as read' };
const QUESTION = {
  id: t('global_threads.markAllRead.title'),
  defaultMessage: 'Are you sure you want to mark all threads as read?',
};
const EXPLANATION = {
  id: t('global_threads.markAllRead.message'),
  defaultMessage: 'This will clear any unread status for all of your threads shown here',
};

/**
 * The tabs wrap when translated labels are too long for one line. The dot is positioned
 * absolutely, so a tab keeps its width when the dot comes or goes; its radius of 3 is half its
 * size of 6, which makes it round.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, sidebarTextActiveBorder }) => ({
  header: {
    alignItems: 'center',
    borderBottomColor: changeOpacity(centerChannelColor, 0.08),
    borderBottomWidth: 1,
    flexDirection: 'row',
    paddingLeft: 12,
    paddingVertical: 10,
  },
  tabs: { flex: 1, flexDirection: 'row', flexWrap: 'wrap' },
  dot: {
    backgroundColor: sidebarTextActiveBorder,
    borderRadius: 3,
    height: 6,
    position: 'absolute',
    right: 8,
    top: 10,
    width: 6,
  },
  markAll: { paddingLeft: 4, paddingRight: 16, paddingVertical: 6 },
  glyph: { color: changeOpacity(centerChannelColor, 0.56) },
  dullGlyph: { color: changeOpacity(centerChannelColor, 0.24) },
}));
