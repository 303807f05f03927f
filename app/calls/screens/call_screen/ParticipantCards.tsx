/*
 * Lays out a card for each session in a scroll view, as wrapping rows or as a horizontal strip.
 * The sessions are sorted first, then joined with who is speaking and with the handlers for host
 * menu or profile. The size of the avatars depends on layout, captions and crowding; the last is
 * worked out from the layout event and fed into the next render. The container of the cards lets
 * touches beside them through to the backdrop.
 */
import { useCallback, useMemo, useState } from 'react';
import { useIntl } from 'react-intl';
import { type LayoutChangeEvent, ScrollView, StyleSheet, View } from 'react-native';
import { useCurrentCall } from '@/calls/components/use_call_stores';
import { useHostMenus } from '@/calls/components/use_host_controls';
import type { CallSession, CallSessions } from '@/calls/utils/records';
import { sortSessions } from '@/calls/utils/sessions';
import { Backdrop, type BackdropProps } from './Backdrop';
import { largeCardsFit, type Size } from './card_sizes';
import { ParticipantCard } from './ParticipantCard';
import type { ShownCall } from './shown_call';

interface Props extends BackdropProps {
  call: ShownCall;
  sessionsDict: CallSessions;
  teammateNameDisplay: string;
  showCC: boolean;
}

/** Everybody in the call, in rows or, while somebody shares a screen, in one strip above it. */
export function ParticipantCards({ call, sessionsDict, teammateNameDisplay, showCC, ...backdrop }: Props) {
  const { locale } = useIntl();
  const { screenOn } = call;
  // Undefined while there is no current call; nobody counts as speaking then.
  const voiceOn = useCurrentCall((current) => current?.voiceOn);
  const { hostControlsAvailable, onPress, openUserProfile } = useHostMenus();
  // Kept between renders, so a change in who is speaking doesn't sort the sessions again.
  const sessions = useMemo(
    () => sortSessions(locale, teammateNameDisplay, { sessions: sessionsDict, presenterId: screenOn }),
    [locale, teammateNameDisplay, sessionsDict, screenOn],
  );
  const isStrip = Boolean(screenOn);
  const { isCrowded, onLayout } = useCrowding(sessions.length, { isStrip });
  // `onPress(session)` returns a handler, which is called at once. An inline arrow would be a new
  // function in each render and defeat the `memo` of `ParticipantCard`.
  const openHostMenu = useCallback((session: CallSession) => onPress(session)(), [onPress]);

  // The host is matched by user but the own card by session, so a host who joined twice has the
  // badge on both cards.
  return (
    <ScrollView
      horizontal={isStrip}
      onLayout={onLayout}
      style={isStrip ? styles.strip : styles.rows}
      contentContainerStyle={styles.content}
    >
      <Backdrop {...backdrop} />
      <View style={[styles.cards, !isStrip && styles.wrapping]}>
        {sessions.map((session) => (
          <ParticipantCard
            key={session.sessionId}
            session={session}
            serverUrl={call.serverUrl}
            teammateNameDisplay={teammateNameDisplay}
            smallerAvatar={backdrop.isLandscape || isStrip || showCC || isCrowded}
            isMe={session.sessionId === call.mySessionId}
            isHost={session.userId === call.hostId}
            isSpeaking={Boolean(voiceOn?.[session.sessionId])}
            isPresenter={session.sessionId === screenOn}
            onPress={hostControlsAvailable ? openHostMenu : undefined}
            onLongPress={hostControlsAvailable ? openHostMenu : openUserProfile}
          />
        ))}
      </View>
    </ScrollView>
  );
}

/**
 * Whether large cards would overflow the area. This is decided again when people join or leave and when the device is
 * turned, but not when a bar takes away some of the height for a moment.
 */
function useCrowding(count: number, { isStrip }: { isStrip: boolean }) {
  const [area, setArea] = useState<Size>();
  const [decided, setDecided] = useState({ count: 0, width: 0, isCrowded: false });
  // Runs during render, and React repeats the render at once with the new decision. It then stops,
  // because count and width agree. Before the first layout `area` is undefined and nothing is
  // decided.
  if (area && (decided.count !== count || decided.width !== area.width)) {
    // At 360 by 500 there are floor(360 / 130) = 2 cards per row. Six cards need 3 * 156 + 22 =
    // 490 and fit; seven need 4 * 156 + 22 = 646 and are crowded.
    setDecided({ count, width: area.width, isCrowded: !largeCardsFit(count, area) });
  }
  // The height of a strip says nothing about the room for rows, so the last area measured for rows
  // is kept.
  function onLayout({ nativeEvent: { layout } }: LayoutChangeEvent) {
    if (!isStrip && layout.height > 0) setArea(layout);
  }
  return { isCrowded: decided.isCrowded, onLayout };
}

const styles = StyleSheet.create({
  rows: { flex: 1 },
  strip: { flexGrow: 0, flexShrink: 0 },
  content: { flexGrow: 1, justifyContent: 'center' },
  cards: { alignItems: 'flex-start', flexDirection: 'row', justifyContent: 'center', pointerEvents: 'box-none' },
  wrapping: { flexWrap: 'wrap' },
});
