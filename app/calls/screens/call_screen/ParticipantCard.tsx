/*
 * Draws one participant as a pressable card with avatar, name, host badge and a hidden text for
 * screen readers. The component is memoised, so the parent has to pass stable callbacks, and a
 * changed session must be a new object to be seen. Flags such as speaking or presenting come from
 * the parent, while mute, hand and reaction are read from the session. Both handlers receive the
 * session, so many cards can share one function.
 */
import { memo } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import { CallAvatar } from '@/calls/components/CallAvatar';
import type { CallSession } from '@/calls/utils/records';
import { HAND_RAISED, MUTED, SHARING, SPEAKING, UNMUTED, YOU } from '@/calls/utils/texts';
import { UnseenText } from '@/components/UnseenText';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { displayUsername } from '@/utils/user/user';
import { CallsBadge, CallsBadgeType } from './CallsBadge';
import { avatarL, avatarM, CARD_PADDING, usernameL, usernameM } from './card_sizes';

interface Props {
  /** Must be a new object whenever the record of its user has changed. */
  session: CallSession;
  serverUrl: string;
  teammateNameDisplay: string;
  smallerAvatar: boolean;
  isMe: boolean;
  isHost: boolean;
  isSpeaking: boolean;
  isPresenter: boolean;
  /**
   * Without it the card has the role `group` instead of `button`, but a long press still works.
   */
  onPress?: (session: CallSession) => void;
  onLongPress: (session: CallSession) => void;
}

export const ParticipantCard = memo(function ParticipantCard({ session, smallerAvatar, onPress, ...props }: Props) {
  const { formatMessage, locale } = useIntl();
  const styles = getStyleSheet(useTheme());
  const name = displayUsername(session.userModel, { locale, teammateNameDisplay: props.teammateNameDisplay });
  // Zero and undefined both count as a lowered hand.
  const isRaised = Boolean(session.raisedHand);
  // Puts into words what the avatar gets as flags. Speaking wins over muted if both are set. A
  // silent, unmuted presenter with a raised hand yields `UNMUTED`, `SHARING`, `HAND_RAISED`, in
  // that order.
  const states = [
    props.isSpeaking ? SPEAKING : session.muted ? MUTED : UNMUTED,
    ...(props.isPresenter ? [SHARING] : []),
    ...(isRaised ? [HAND_RAISED] : []),
  ];
  // The line of the name has a set width, so long and short names give equally wide cards. With a
  // large avatar it is 2 * 10 + 110 = 130px, the width that `largeCardsFit` reckons with, and with
  // the smaller one 20 + 92 = 112px; either is more if `textSized(80)` exceeds the username width.
  return (
    <Pressable
      role={onPress ? 'button' : 'group'}
      onPress={() => onPress?.(session)}
      onLongPress={() => props.onLongPress(session)}
      style={({ pressed }) => [styles.card, pressed && styles.pressed]}
      testID="call.participant_card"
    >
      <CallAvatar
        userModel={session.userModel}
        serverUrl={props.serverUrl}
        size={smallerAvatar ? avatarM : avatarL}
        speaking={props.isSpeaking}
        muted={session.muted}
        sharingScreen={props.isPresenter}
        raisedHand={isRaised}
        reaction={session.reaction?.emoji}
      />
      <View
        style={[
          styles.nameLine,
          { width: `calc(${2 * CARD_PADDING}px + max(${smallerAvatar ? usernameM : usernameL}px, ${textSized(80)}))` },
          props.isMe && styles.ownNameLine,
        ]}
      >
        <Text numberOfLines={1} style={[styles.name, styles.shrinking]}>
          {name}
        </Text>
        {props.isMe && <Text style={styles.name}> {formatMessage(YOU)}</Text>}
      </View>
      {props.isHost && <CallsBadge type={CallsBadgeType.Host} />}
      <UnseenText>{states.map((state) => formatMessage(state)).join(', ')}</UnseenText>
    </Pressable>
  );
});

/**
 * Just the name shrinks, so a long one is cut while "(you)" stays whole. The own line trades
 * padding of 10 for 2 on each side, which gains 16 for the text at the same total width.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ buttonColor, sidebarText }) => ({
  card: { alignItems: 'center', borderRadius: 8, paddingVertical: 6 },
  pressed: { backgroundColor: changeOpacity(sidebarText, 0.08) },
  nameLine: { flexDirection: 'row', justifyContent: 'center', marginTop: 4, paddingHorizontal: CARD_PADDING },
  ownNameLine: { paddingHorizontal: 2 }, // "(you)" needs the room
  name: { ...typography('Body', 100, 'SemiBold'), color: buttonColor },
  shrinking: { flexShrink: 1 },
}));
