/*
 * Lists the servers that `observeOpenServers` gives, sorted by display name, and hands a press to
 * `chooseServer`, which asks for the server's lock where that is needed. If the server is chosen,
 * the person goes back to the share. If its lock stays shut, `chooseServer` leaves the URL in the
 * share's state as `refusedServerUrl`, and the row with that URL draws an error below itself. The
 * screen keeps no state of its own, so it follows sessions and refusals as they change.
 */
import { useIsInFront } from '@platform/navigation/use_is_in_front';
import { useIntl } from 'react-intl';
import { Pressable, ScrollView, Text, View } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { COLUMN } from '@/constants/view';
import { useObserved } from '@/hooks/use_observed';
import { t } from '@/i18n/messages';
import { ErrorLabel } from '@/share_extension/ErrorLabel';
import { SIDE_MARGIN } from '@/share_extension/layout';
import { returnToShare } from '@/share_extension/routes';
import { chooseServer, observeOpenServers } from '@/share_extension/server_choice';
import { useShareExtensionState } from '@/share_extension/state';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { sortServersByDisplayName } from '@/utils/server/server';
import { changeOpacity, quietText } from '@/utils/theme/color';
import { removeProtocol, stripTrailingSlashes } from '@/utils/url/url';

const REFUSED = {
  id: t('mobile.managed.biometric_failed'),
  defaultMessage: 'Biometric or Passcode authentication failed.',
};

/** The servers to choose from. The list stays when the lock of the chosen one isn't opened. */
export function Servers() {
  const styles = getStyleSheet(useTheme());
  const intl = useIntl();
  const isInFront = useIsInFront();
  const servers = useObserved(observeOpenServers, [], { fallback: [] });
  // One URL is held, so at most one server is marked, and the next prompt replaces or clears it.
  // Pressing the server that is already set asks for nothing, so an older mark stays then.
  const refusedUrl = useShareExtensionState(({ refusedServerUrl }) => refusedServerUrl);
  const choose = async (url: string) => {
    // False means a refused lock or a prompt that is still open; both leave the list as it is.
    // `isInFront` is read after the wait, because the person may have left this screen while the
    // prompt was up, and going back then would disturb another one.
    if ((await chooseServer(url)) && isInFront()) await returnToShare();
  };
  return (
    <ScrollView contentContainerStyle={styles.list}>
      {sortServersByDisplayName([...servers], intl).map(({ url, displayName }) => (
        <View key={url}>
          <ServerItem displayName={displayName} onPress={choose} url={url} />
          {url === refusedUrl && <ErrorLabel style={styles.error} text={intl.formatMessage(REFUSED)} />}
        </View>
      ))}
    </ScrollView>
  );
}

interface ItemProps {
  displayName: string;
  url: string;
  onPress: (url: string) => void;
}

/**
 * The address is shortened for display only. `onPress` gets the full `url`, since the state and
 * the open databases are looked up by exactly that string.
 */
function ServerItem({ displayName, url, onPress }: ItemProps) {
  const styles = getStyleSheet(useTheme());
  return (
    <Pressable onPress={() => onPress(url)} role="button" style={dimsOnPress(styles.item)}>
      <GlimmarkIcon name="server-variant" size={36} style={styles.glyph} />
      <View style={styles.texts}>
        <Text numberOfLines={1} style={styles.name}>
          {displayName}
        </Text>
        <Text numberOfLines={1} style={styles.url}>
          {removeProtocol(stripTrailingSlashes(url))}
        </Text>
      </View>
    </Pressable>
  );
}

/**
 * `flex: 1` on the texts gives them the width beside the icon, so a long name is cut to one line
 * there.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  list: { ...COLUMN, gap: 12, paddingHorizontal: SIDE_MARGIN, paddingVertical: 16 },
  item: {
    alignItems: 'center',
    backgroundColor: changeOpacity(centerChannelColor, 0.04),
    borderRadius: 8,
    flexDirection: 'row',
    gap: 14,
    minHeight: 72,
    paddingHorizontal: 18,
  },
  glyph: { color: changeOpacity(centerChannelColor, 0.56) },
  texts: { flex: 1 },
  name: { ...typography('Body', 200, 'SemiBold'), color: centerChannelColor },
  url: { ...typography('Body', 75), color: quietText(centerChannelColor) },
  error: { marginHorizontal: 0 },
}));
