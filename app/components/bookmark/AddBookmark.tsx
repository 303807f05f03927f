/*
 * Lets the user add a bookmark to a channel, by a button with a text or by a plus sign. A press
 * checks the limit first. Then it opens a sheet with a choice between a link and a file or, where
 * files can't be uploaded, goes straight to the editor for a link. The choice in the sheet comes
 * back through `onChoose`, so both ways open the editor with the same function.
 */
import { useIntl } from 'react-intl';
import { Alert, Pressable, StyleSheet } from 'react-native';
import { Button } from '@/components/Button';
import { OptionItem } from '@/components/option/OptionItem';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { dismissBottomSheet } from '@/navigation/navigation';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { useTheme } from '@/theme/theme_context';
import type { ApiChannelBookmark } from '@/types/bookmark';
import { changeOpacity } from '@/utils/theme/color';
import { openBookmarkEditor } from './open_editor';
import { openOptionSheet } from './option_sheet';

interface Props {
  channelId: string;
  currentUserId: string;
  bookmarksCount: number;
  canUploadFiles: boolean;
  /** Whether to show a text instead of only a plus sign. */
  showLarge: boolean;
}

type Kind = ApiChannelBookmark['type'];

/**
 * With 49 bookmarks another can be added, with 50 or more the alert appears instead.
 */
const MAX_BOOKMARKS = 50;

/**
 * These are only descriptions of texts. The components format them, because the user's language is
 * known only while rendering.
 */
const ADD = { id: t('channel_info.add_bookmark'), defaultMessage: 'Add a bookmark' };
const ADD_LINK = { id: t('channel_info.add_bookmark.link'), defaultMessage: 'Add a link' };
export const ATTACH_FILE = { id: t('channel_info.add_bookmark.file'), defaultMessage: 'Attach a file' };
const MAX_REACHED = {
  id: t('channel_info.add_bookmark.max_reached'),
  defaultMessage: 'This channel has reached the maximum number of bookmarks.',
};

export function AddBookmark({ channelId, currentUserId, bookmarksCount, canUploadFiles, showLarge }: Props) {
  const intl = useIntl();
  const theme = useTheme();
  const title = intl.formatMessage(ADD);
  const openEditor = (type: Kind) => openBookmarkEditor(intl, theme, { channelId, ownerId: currentUserId, type });

  function add() {
    if (bookmarksCount >= MAX_BOOKMARKS) {
      Alert.alert(title, intl.formatMessage(MAX_REACHED, { count: MAX_BOOKMARKS }));
    } else if (canUploadFiles) {
      const rows = <AddBookmarkOptions onChoose={openEditor} />;
      // `rowCount` states how many options `AddBookmarkOptions` draws, so the two must be changed
      // together.
      void openOptionSheet(theme, { title, rows, rowCount: 2, closeButtonId: 'close-channel-quick-actions' });
    } else {
      void openEditor('link');
    }
  }

  if (showLarge) {
    return (
      <Button
        {...{ theme, text: title, onPress: add }}
        size="s"
        emphasis="tertiary"
        iconName="plus"
        iconSize={16}
        hitSlop={10}
        backgroundStyle={styles.pill}
        buttonContainerStyle={styles.large}
      />
    );
  }
  // The plus sign has no text of its own, so `aria-label` gives screen readers the title that the
  // large button shows.
  return (
    <Pressable role="button" aria-label={title} onPress={add} style={dimsOnPress()}>
      <TouchMargin size={10} />
      <GlimmarkIcon name="plus" size={24} color={changeOpacity(theme.centerChannelColor, 0.64)} />
    </Pressable>
  );
}

function AddBookmarkOptions({ onChoose }: { onChoose: (kind: Kind) => void }) {
  const { formatMessage } = useIntl();
  const choose = usePreventDoubleTap(async (kind: Kind) => {
    // The editor opens only after the sheet has been dismissed, so the two navigation steps don't
    // overlap. If the dismissal fails, `onChoose` isn't called.
    await dismissBottomSheet();
    onChoose(kind);
  });
  return (
    <>
      <OptionItem type="default" icon="link-variant" label={formatMessage(ADD_LINK)} action={() => choose('link')} />
      <OptionItem type="default" icon="paperclip" label={formatMessage(ATTACH_FILE)} action={() => choose('file')} />
    </>
  );
}

const styles = StyleSheet.create({
  large: { alignSelf: 'flex-start', marginBottom: 16 },
  pill: { borderRadius: 16 },
});
