/*
 * Draws a channel's bookmarks as a bar that scrolls sideways, followed by a button that adds one
 * if the user may do so. A press opens the link or a gallery, and a long press opens the sheet
 * with the options. The gallery identifier made here goes both to the GalleryInit around the bar
 * and to the press handler, and the two must be the same. Scrolling feeds a single state, which
 * decides whether the last visible bookmark fades out beside the add button.
 */
import { useState } from 'react';
import { useIntl } from 'react-intl';
import { type NativeScrollEvent, ScrollView, View } from 'react-native';
import { GalleryInit } from '@/components/gallery/GalleryInit';
import { fileToGalleryItem } from '@/components/gallery/gallery_item';
import { openGalleryAtIndex } from '@/components/gallery/open_gallery';
import { openLink } from '@/components/markdown/open_link';
import { BOOKMARKS_BAR_HEIGHT } from '@/constants/view';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import type { ApiChannelBookmark } from '@/types/bookmark';
import { changeOpacity } from '@/utils/theme/color';
import { AddBookmark } from './AddBookmark';
import { ChannelBookmark } from './ChannelBookmark';
import { type BookmarkRights, useBookmarkOptions } from './ChannelBookmarkOptions';
import { useChannelBookmarkFiles } from './use_channel_bookmark_files';

interface Props {
  channelId: string;
  canAddBookmarks: boolean;
  /** Whether the bar is in the channel's info. There, an empty bar shows a button that adds the first bookmark. */
  showInInfo: boolean;
  /** Whether to draw a line below the bar. */
  separator?: boolean;
  bookmarks: readonly ApiChannelBookmark[];
  rights: BookmarkRights;
  canUploadFiles: boolean;
  currentUserId: string;
  siteURL?: string;
}

/** People add 50 at most, but a program may add thousands. */
const MOST_SHOWN = 100;

export function ChannelBookmarksView({ canAddBookmarks, showInInfo, separator = true, ...props }: Props) {
  const { channelId, bookmarks, rights, canUploadFiles, currentUserId, siteURL } = props;
  const styles = getStyleSheet(useTheme());
  // Stays true until the first scroll event reports a position.
  const [isFading, setFading] = useState(true);
  const galleryIdentifier = `${channelId}-bookmarks`;
  const open = useOpenBookmark(bookmarks, galleryIdentifier, siteURL);
  const openOptions = useBookmarkOptions(rights);
  // The count covers all bookmarks, including those beyond MOST_SHOWN that the bar leaves out.
  const adding = { bookmarksCount: bookmarks.length, canUploadFiles, channelId, currentUserId };
  // This return has to stay below the hooks, because React needs the same hooks in the same order
  // whether or not there are bookmarks. If either condition is false, the result is false, which
  // React draws as nothing.
  if (!bookmarks.length) return showInInfo && canAddBookmarks && <AddBookmark {...adding} showLarge />;

  return (
    <GalleryInit galleryIdentifier={galleryIdentifier}>
      <View style={[styles.bar, !showInInfo && styles.inset]}>
        <ScrollView
          horizontal
          showsHorizontalScrollIndicator={false}
          contentContainerStyle={styles.items}
          onScroll={({ nativeEvent }) => setFading(hasMoreBeyond(nativeEvent))}
          scrollEventThrottle={16}
        >
          {bookmarks.slice(0, MOST_SHOWN).map((bookmark) => (
            <ChannelBookmark
              key={bookmark.id}
              bookmark={bookmark}
              canDownloadFiles={rights.canDownloadFiles}
              onPress={() => open(bookmark)}
              onLongPress={() => openOptions(bookmark)}
            />
          ))}
        </ScrollView>
        {canAddBookmarks && (
          <View style={styles.addArea}>
            {isFading && <View style={styles.fade} />}
            <AddBookmark {...adding} showLarge={false} />
          </View>
        )}
      </View>
      {separator && <View style={styles.separator} />}
    </GalleryInit>
  );
}

/**
 * Returns a press handler. It opens a link, or the gallery with the files of all bookmarks. If the bookmark's file
 * isn't in the database, nothing happens.
 */
function useOpenBookmark(bookmarks: Props['bookmarks'], galleryIdentifier: string, siteURL?: string) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  // Built from all bookmarks, so the gallery can also reach files that lie beyond the MOST_SHOWN
  // items of the bar.
  const files = useChannelBookmarkFiles(bookmarks);
  return usePreventDoubleTap(({ link_url, file_id }: ApiChannelBookmark) => {
    // The presence of link_url decides here, not the bookmark's type.
    if (link_url) return openLink(link_url, serverUrl, { siteUrl: siteURL, intl });
    // The position in the gallery differs from the one in the bar, since `files` leaves out links
    // and files that aren't in the database. With a link, file A, a link and file B, the last
    // bookmark is at 3 in the bar but at 1 in `files`. A file that isn't found gives -1, and the
    // gallery stays closed.
    const index = files.findIndex(({ id }) => id === file_id);
    const items = files.map((file) => fileToGalleryItem(file, { authorId: file.user_id }));
    if (index >= 0) openGalleryAtIndex(galleryIdentifier, index, { items });
  });
}

/**
 * True while at least 10 points of content lie beyond the right edge. With a width of 300 and
 * content of 500, an offset of 190 still counts (490 <= 490) but 191 doesn't, so the fade goes
 * shortly before the very end.
 */
const hasMoreBeyond = ({ layoutMeasurement, contentOffset, contentSize }: NativeScrollEvent) =>
  layoutMeasurement.width + contentOffset.x <= contentSize.width - 10;

/**
 * Used as the width and, negated, as the left offset, so that the fade ends exactly where the add
 * area begins and lies over the end of the list. As it covers bookmarks there, its pointerEvents
 * must stay 'none' for presses to reach them.
 */
const FADE_WIDTH = 28;

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => ({
  bar: { flexDirection: 'row', height: BOOKMARKS_BAR_HEIGHT },
  inset: { paddingHorizontal: 8 },
  items: { gap: 20 },
  addArea: { alignItems: 'center', justifyContent: 'center', width: 40 },
  fade: {
    backgroundImage: `linear-gradient(to left, ${centerChannelBg}, ${changeOpacity(centerChannelBg, 0)})`,
    bottom: 0,
    left: -FADE_WIDTH,
    pointerEvents: 'none',
    position: 'absolute',
    top: 0,
    width: FADE_WIDTH,
  },
  separator: { backgroundColor: changeOpacity(centerChannelColor, 0.08), height: 1, marginBottom: 24, marginTop: 8 },
}));
