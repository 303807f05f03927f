/*
 * Shows the video of a shared screen and, in portrait, a line below it that names the presenter.
 * The same sentence labels the video in both orientations. The remaining props go to the backdrop
 * unchanged, except that `isLandscape` is also read here to drop the line.
 */
import { RTCView } from '@platform/calls/RTCView';
import { useIntl } from 'react-intl';
import { StyleSheet, Text, View } from 'react-native';
import type { CallSessions } from '@/calls/utils/records';
import { t } from '@/i18n/messages';
import { typography } from '@/theme/typography';
import { displayUsername } from '@/utils/user/user';
import { secureGetFromRecord } from '@/utils/values';
import { Backdrop, type BackdropProps } from './Backdrop';

interface Props extends BackdropProps {
  /** The id of the session that shares its screen. */
  presenterId: string;
  /** Empty until the video arrives. Until then a `Backdrop` fills its place. */
  url: string;
  sessionsDict: CallSessions;
  teammateNameDisplay: string;
}

const VIEWING = { id: t('mobile.calls_viewing_screen'), defaultMessage: "You are viewing {name}'s screen" };

export function SharedScreen({ presenterId, url, sessionsDict, teammateNameDisplay, ...backdrop }: Props) {
  const { formatMessage, locale } = useIntl();
  // The presenter's session may be missing from the dictionary; the name is then whatever
  // `displayUsername` returns for undefined.
  const name = displayUsername(secureGetFromRecord(sessionsDict, presenterId)?.userModel, {
    locale,
    teammateNameDisplay,
  });
  const text = formatMessage(VIEWING, { name });
  // The inner view is there with or without a video, so it holds its place in the layout.
  // `Boolean(url)` keeps a bare string from becoming a child of a `View`, where React Native
  // doesn't accept text.
  return (
    <View style={styles.area}>
      <View style={styles.area}>{Boolean(url) && <RTCView streamURL={url} label={text} />}</View>
      {Boolean(url) && !backdrop.isLandscape && <Text style={styles.text}>{text}</Text>}
      <Backdrop {...backdrop} />
    </View>
  );
}

const styles = StyleSheet.create({
  area: { flex: 1 },
  text: { ...typography('Body', 75), color: 'white', margin: 8, textAlign: 'center' },
});
