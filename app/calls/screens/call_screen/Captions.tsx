/*
 * Draws the captions of a call as a stack of boxes, one per session, and at first a short notice
 * that captions are on. The texts come from the props. The one piece of state is whether the
 * notice is still shown, which ends with the first caption or the timer, whichever is earlier.
 */
import { useEffect, useState } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet, Text, View } from 'react-native';
import type { CallSessions, CurrentCall } from '@/calls/utils/records';
import { FormattedText } from '@/components/formatted/FormattedText';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { typography } from '@/theme/typography';
import { displayUsername } from '@/utils/user/user';
import { secureGetFromRecord } from '@/utils/values';

interface Props {
  captionsDict: CurrentCall['captions'];
  sessionsDict: CallSessions;
  teammateNameDisplay: string;
}

const NOTICE_MS = 2000;

/** What people say, drawn above the controls. The person who began to speak last is at the bottom. */
export function Captions({ captionsDict, sessionsDict, teammateNameDisplay }: Props) {
  const { locale } = useIntl();
  // String keys that aren't integers keep their order of insertion. Overwriting an entry leaves it
  // in its place, so a speaker moves to the bottom only if the entry is removed and inserted
  // again.
  const captions = Object.values(captionsDict);
  const [showsNotice, setShowsNotice] = useState(true);
  // Setting state during render makes React render again before it paints, so notice and caption
  // aren't seen together. Without the `showsNotice` check this would repeat endlessly.
  if (showsNotice && captions.length) setShowsNotice(false);
  // The empty list gives the notice one period of 2 seconds from mounting, which later renders
  // don't prolong.
  useEffect(() => {
    const timer = setTimeout(() => setShowsNotice(false), NOTICE_MS);
    return () => clearTimeout(timer);
  }, []);

  // A caption may name a session that isn't in the dictionary; `displayUsername` then gets
  // undefined.
  const nameOf = (sessionId: string) =>
    displayUsername(secureGetFromRecord(sessionsDict, sessionId)?.userModel, { locale, teammateNameDisplay });
  return (
    <View style={styles.slot}>
      <View style={styles.band} testID="call.captions">
        {showsNotice && (
          <View style={styles.box}>
            <GlimmarkIcon name="closed-caption-outline" size={18} color="white" />
            <FormattedText
              id={t('mobile.calls_captions_turned_on')}
              defaultMessage="Live captions turned on"
              style={styles.text}
            />
          </View>
        )}
        {captions.map(({ sessionId, text }) => (
          <View key={sessionId} style={styles.box}>
            <Text style={styles.text}>{`(${nameOf(sessionId)}) ${text}`}</Text>
          </View>
        ))}
      </View>
    </View>
  );
}

/**
 * The slot takes 48 of the layout's height, while the band grows upwards from its bottom to at
 * most 400. Beyond that, `flex-end` with hidden overflow cuts off the upper boxes.
 */
const styles = StyleSheet.create({
  slot: { alignSelf: 'center', height: 48, pointerEvents: 'none', width: '90%' },
  band: {
    alignItems: 'center',
    bottom: 8,
    gap: 8,
    justifyContent: 'flex-end',
    maxHeight: 400,
    overflow: 'hidden',
    position: 'absolute',
    width: '100%',
  },
  box: {
    alignItems: 'center',
    backgroundColor: 'rgba(0, 0, 0, 0.64)',
    borderRadius: 4,
    flexDirection: 'row',
    gap: 8,
    maxWidth: '100%',
    paddingHorizontal: 8,
    paddingVertical: 2,
  },
  text: { ...typography('Body', 200), color: 'white', flexShrink: 1, lineHeight: 22, textAlign: 'center' },
});
