/*
 * Shows the participants of the current call in a bottom sheet, under a header with their count
 * and, for those who may use it, a button that mutes the others. The sessions arrive as a
 * dictionary and are sorted on each render; the sorted array then feeds the count, the list and
 * the sheet's snap points, so these three agree. Roles are worked out here for each row, and the
 * sheet closes itself through `useClosingWithCall`.
 */
import { useIntl } from 'react-intl';
import { FlatList, Pressable, Text, View } from 'react-native';
import { hostMuteOthers } from '@/calls/actions/requests';
import { useHostMenus } from '@/calls/components/use_host_controls';
import { useClosingWithCall } from '@/calls/screens/use_closing_with_call';
import type { CallSession, CallSessions } from '@/calls/utils/records';
import { sortSessions } from '@/calls/utils/sessions';
import { PARTICIPANTS } from '@/calls/utils/texts';
import { FormattedText } from '@/components/formatted/FormattedText';
import { dimsOnPress } from '@/components/press_feedback';
import { Screens } from '@/constants';
import { useIsTablet, useWindowDimensions } from '@/hooks/device';
import { t } from '@/i18n/messages';
import { BottomSheet } from '@/screens/bottom_sheet/BottomSheet';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { alertFailedChange } from '@/utils/alerts';
import { bottomSheetSnapPoint } from '@/utils/device';
import { changeOpacity } from '@/utils/theme/color';
import { Participant, ROW_HEIGHT } from './Participant';

interface Props {
  closeButtonId?: string;
  sessionsDict: CallSessions;
  teammateNameDisplay: string;
  serverUrl: string;
  channelId: string;
  myUserId?: string;
  mySessionId?: string;
  hostId?: string;
  screenOn?: string;
}

const HEADER_HEIGHT = 62;
const ROWS_AT_FIRST = 5;

/**
 * Serves both as the button's label and as the text handed to `alertFailedChange` when the button
 * is used.
 */
const MUTE_OTHERS = { id: t('mobile.calls_mute_others'), defaultMessage: 'Mute others' };

/** Lists the call's sessions: a user who is in the call with two devices has two rows. */
export function ParticipantsListView({ closeButtonId, sessionsDict, teammateNameDisplay, serverUrl, ...call }: Props) {
  const intl = useIntl();
  const { locale } = intl;
  const styles = getStyleSheet(useTheme());
  const { height } = useWindowDimensions();
  const { hostControlsAvailable, onPress } = useHostMenus();
  useClosingWithCall();

  const sessions = sortSessions(locale, teammateNameDisplay, { sessions: sessionsDict });
  // Compares user ids, not session ids, so the user's own second device doesn't count as another.
  // If the only unmuted sessions are the user's own, there is nobody left to mute and the header
  // gets no handler, which removes its button.
  const canMuteOthers =
    hostControlsAvailable && sessions.some(({ userId, muted }) => !muted && userId !== call.myUserId);
  const muteOthers = async () => alertFailedChange(intl, await hostMuteOthers(serverUrl, call.channelId), MUTE_OTHERS);
  // Self and presenter are matched by session, the host by user. A host who is in the call with
  // two devices therefore has the host's tag on both rows, but "(you)" only on the row of this
  // device. `onPress(item)` is called while rendering and has to return the handler for that row.
  const renderItem = ({ item }: { item: CallSession }) => (
    <Participant
      session={item}
      serverUrl={serverUrl}
      teammateNameDisplay={teammateNameDisplay}
      isMe={item.sessionId === call.mySessionId}
      isHost={item.userId === call.hostId}
      isPresenter={item.sessionId === call.screenOn}
      onPress={onPress(item)}
    />
  );
  const renderContent = () => (
    <>
      <Header count={sessions.length} onMuteOthers={canMuteOthers ? muteOthers : undefined} />
      <FlatList
        data={sessions}
        keyExtractor={({ sessionId }) => sessionId}
        renderItem={renderItem}
        style={styles.list}
      />
    </>
  );
  return (
    <BottomSheet
      componentId={Screens.CALL_PARTICIPANTS}
      closeButtonId={closeButtonId}
      renderContent={renderContent}
      snapPoints={snapPointsFor(sessions.length, height)}
      testID="call_participants"
    />
  );
}

/**
 * Sizes the sheet for at most five rows plus the header. In a window 800 high the limit is 640:
 * content that reaches it is replaced by the 80% point, so a fixed point is always below that one.
 * Otherwise five sessions give `[1, content]`, since all rows fit, and a sixth adds '80%' while
 * `content` still counts five rows, so that the user can pull the sheet up to see more.
 */
function snapPointsFor(count: number, windowHeight: number) {
  const content = bottomSheetSnapPoint(Math.min(count, ROWS_AT_FIRST), ROW_HEIGHT) + HEADER_HEIGHT;
  if (content >= 0.8 * windowHeight) return [1, '80%'];
  return count > ROWS_AT_FIRST ? [1, content, '80%'] : [1, content];
}

/**
 * On a tablet the window's top bar already shows the title. What follows this region takes the focus of "Mute others",
 * which goes once all are muted.
 */
function Header({ count, onMuteOthers }: { count: number; onMuteOthers?: () => void }) {
  const styles = getStyleSheet(useTheme());
  const isTablet = useIsTablet();
  return (
    <View dataSet={{ region: '' }} style={styles.header}>
      {isTablet ? (
        <GlimmarkIcon name="account-multiple-outline" size={24} style={styles.people} />
      ) : (
        <FormattedText {...PARTICIPANTS} role="heading" numberOfLines={1} style={styles.title} />
      )}
      <Text style={styles.pill}>{count}</Text>
      {onMuteOthers && (
        <Pressable role="button" onPress={onMuteOthers} style={dimsOnPress(styles.muteOthers)}>
          <GlimmarkIcon name="microphone-off" size={16} style={styles.link} />
          <FormattedText {...MUTE_OTHERS} style={[styles.muteText, styles.link]} />
        </Pressable>
      )}
    </View>
  );
}

/**
 * The list's margin of -20 cancels the rows' padding of 20. The background of a pressed row thus
 * reaches 20 further out on both sides, while its picture still lines up with the header. Change
 * the two numbers together.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, centerChannelBg, centerChannelColor }) => ({
  header: { alignItems: 'center', flexDirection: 'row', gap: 8, marginBottom: 4, minHeight: 44 },
  title: { ...typography('Heading', 600, 'SemiBold'), color: centerChannelColor, flexShrink: 1 },
  people: { color: changeOpacity(centerChannelColor, 0.56), marginLeft: 4 },
  pill: {
    ...typography('Body', 75, 'SemiBold'),
    backgroundColor: changeOpacity(centerChannelColor, 0.48),
    borderRadius: 10,
    color: centerChannelBg,
    flexShrink: 0,
    paddingHorizontal: 8,
    paddingVertical: 2,
  },
  muteOthers: { alignItems: 'center', flexDirection: 'row', gap: 4, marginLeft: 'auto', minHeight: 44 },
  muteText: typography('Body', 100, 'SemiBold'),
  link: { color: buttonBg },
  list: { marginHorizontal: -20 },
}));
