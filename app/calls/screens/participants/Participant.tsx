/*
 * Draws one session of a call as a pressable row, with picture, name and tags at the start and the
 * marks for reaction, raised hand, shared screen and microphone at the end. The parent decides who
 * counts as self, host or presenter and passes that as flags, together with the press handler.
 * `Marks` reads the rest from the session itself. Both components take their styles from the same
 * sheet, which follows the theme.
 */
import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import { ReactionEmoji } from '@/calls/components/ReactionEmoji';
import type { CallSession } from '@/calls/utils/records';
import { HAND_RAISED, HOST, MUTED, SHARING, UNMUTED, YOU } from '@/calls/utils/texts';
import { FormattedText } from '@/components/formatted/FormattedText';
import { Tag } from '@/components/Tag';
import { ProfilePicture } from '@/components/user/ProfilePicture';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity, quietText } from '@/utils/theme/color';
import { displayUsername } from '@/utils/user/user';

interface Props {
  session: CallSession;
  serverUrl: string;
  teammateNameDisplay: string;
  isMe: boolean;
  isHost: boolean;
  isPresenter: boolean;
  onPress: () => void;
}

/**
 * Used twice: as the least height of a row here, and by `ParticipantsListView` to work out how
 * tall its sheet has to be. If the row's layout changes, this number has to stay true for both.
 */
export const ROW_HEIGHT = 48;

export function Participant({ session, serverUrl, teammateNameDisplay, isMe, isHost, isPresenter, onPress }: Props) {
  const { locale } = useIntl();
  const styles = getStyleSheet(useTheme());
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
      testID="call_participants.row"
    >
      <ProfilePicture author={session.userModel} size={32} showStatus={false} url={serverUrl} />
      <Text numberOfLines={1} style={styles.name}>
        {displayUsername(session.userModel, { locale, teammateNameDisplay })}
      </Text>
      {isMe && <FormattedText {...YOU} style={styles.you} />}
      {isHost && <Tag {...HOST} />}
      <Marks session={session} isPresenter={isPresenter} />
    </Pressable>
  );
}

/**
 * The microphone is shown in either state, the other marks only when they apply. `raisedHand` is a
 * number, and 0 means that no hand is up. It is compared with 0 because `raisedHand && …` would
 * yield the 0 itself, which React Native would try to render as text outside of a `Text`.
 */
function Marks({ session: { reaction, raisedHand, muted }, isPresenter }: Pick<Props, 'session' | 'isPresenter'>) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  return (
    <View style={styles.marks}>
      {reaction && <ReactionEmoji {...reaction.emoji} color={theme.centerChannelColor} maxWidth={120} size={20} />}
      {raisedHand > 0 && (
        <GlimmarkIcon
          name="hand-right"
          size={24}
          color={theme.awayIndicator}
          accessibilityLabel={formatMessage(HAND_RAISED)}
        />
      )}
      {isPresenter && (
        <GlimmarkIcon name="monitor" size={24} color={theme.dndIndicator} accessibilityLabel={formatMessage(SHARING)} />
      )}
      <GlimmarkIcon
        name={muted ? 'microphone-off' : 'microphone'}
        size={24}
        color={changeOpacity(theme.centerChannelColor, muted ? 0.4 : 0.56)}
        accessibilityLabel={formatMessage(muted ? MUTED : UNMUTED)}
      />
    </View>
  );
}

/**
 * `name` may shrink and `you` may not, so a long name is cut while "(you)" stays whole. The
 * automatic left margin of `marks` takes up the free space and so pushes the marks to the row's
 * end.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, centerChannelColor }) => ({
  row: { alignItems: 'center', flexDirection: 'row', gap: 8, minHeight: ROW_HEIGHT, paddingHorizontal: 20 },
  pressed: { backgroundColor: changeOpacity(buttonBg, 0.08) },
  name: { ...typography('Body', 200), color: centerChannelColor, flexShrink: 1, marginLeft: 4 },
  you: { ...typography('Body', 200), color: quietText(centerChannelColor), flexShrink: 0 },
  marks: { alignItems: 'center', flexDirection: 'row', gap: 12, marginLeft: 'auto' },
}));
