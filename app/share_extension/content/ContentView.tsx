/*
 * Puts together the body of the share: a link preview, the attachments, the options and the
 * message. The user and the current channel are observed in the server's database and copied into
 * the shared state, from which the channel is then read back. A choice made elsewhere in the page
 * therefore reaches the options in the same way as the default.
 */
import { useEffect } from 'react';
import { View } from 'react-native';
import { observeCurrentChannelId, observeCurrentUserId } from '@/database/queries/system';
import { useServerUrl } from '@/hooks/server_context';
import { withObservables } from '@/hooks/with_observables';
import { SIDE_MARGIN } from '@/share_extension/layout';
import {
  setShareExtensionUserAndChannelIds,
  useShareExtensionFiles,
  useShareExtensionState,
} from '@/share_extension/state';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { changeOpacity } from '@/utils/theme/color';
import { Attachments } from './Attachments';
import { LinkPreview } from './LinkPreview';
import { Message } from './Message';
import { Options } from './Options';

/** What is shared, where it goes, and the words that go with it. It goes to the server's current channel at first. */
export const ContentView = withObservables([], ({ database }) => ({
  currentUserId: observeCurrentUserId(database),
  currentChannelId: observeCurrentChannelId(database),
}))(Content);

function Content({ currentUserId, currentChannelId }: { currentUserId: string; currentChannelId: string }) {
  const styles = getStyleSheet(useTheme());
  const serverUrl = useServerUrl();
  // Compared with 0 to get a boolean, because React would render a bare 0.
  const hasFiles = useShareExtensionFiles().length > 0;
  const link = useShareExtensionState(({ linkPreviewUrl }) => linkPreviewUrl);
  // Empty until the effect below has stored a channel, since effects run after the first render.
  const channelId = useShareExtensionState((state) => state.channelId ?? '');
  // Runs on mount and again when either id changes in the database.
  useEffect(
    () => setShareExtensionUserAndChannelIds(currentUserId, currentChannelId),
    [currentUserId, currentChannelId],
  );
  // The preview is keyed by its link, so another link starts with fresh state. The first divider
  // appears only if there is something above it to set apart.
  return (
    <>
      {link && <LinkPreview key={link} url={link} />}
      {hasFiles && <Attachments />}
      {(link || hasFiles) && <View style={[styles.divider, styles.below]} />}
      <Options channelId={channelId} serverUrl={serverUrl} />
      <View style={styles.divider} />
      <Message />
    </>
  );
}

/**
 * `below` adds space only to the divider that follows the shared content.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  divider: { backgroundColor: changeOpacity(centerChannelColor, 0.08), height: 1, marginHorizontal: SIDE_MARGIN },
  below: { marginTop: 20 },
}));
