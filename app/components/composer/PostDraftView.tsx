/*
 * Keeps the draft's text for as long as the composer is mounted, and lays out what surrounds the
 * field. One `DraftText` is created from `message` and handed to both the input and the
 * suggestions, so they work on the same text. The composer's frame reports its height after
 * layout, and that height decides where the suggestions sit and how much room they get. Unless
 * access is open, a notice takes the place of all this.
 */
import { Platform } from '@platform/react_native/platform';
import { useMemo, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { WritingAccess } from '@/database/queries/writing_access';
import { useDefaultHeaderHeight } from '@/hooks/header_height';
import type { DraftPlace } from '@/types/draft';
import { DraftInput } from './DraftInput';
import { DraftText } from './draft_text';
import { ExtraKeyboard } from './ExtraKeyboard';
import { Notice } from './notice/Notice';
import type { ComposerSettings, DraftExtras } from './observe_composer';
import { useOpenText } from './open_text';
import { Suggestions } from './Suggestions';
import { Typing } from './Typing';
import { useBottomInset } from './use_bottom_inset';
import { useLeastHeights } from './use_least_heights';

interface Props extends DraftPlace {
  /** The height of the screen's content, which limits that of the suggestions. */
  containerHeight: number;
  /** Whether this is a channel's screen, whose header covers the top of the content. */
  isChannelScreen?: boolean;
  canShowPostPriority?: boolean;
  testID?: string;
  /** The draft's text when the composer opens. */
  message: string;
  extras: DraftExtras;
  access: WritingAccess;
  settings: ComposerSettings;
}

/** How far the suggestions reach into the composer's frame. */
const OVERLAP = 5;

export function PostDraftView({ serverUrl, channelId, rootId, access, extras, testID, ...props }: Props) {
  const { containerHeight, isChannelScreen = false, settings, canShowPostPriority } = props;
  const place = useMemo(() => ({ serverUrl, channelId, rootId }), [serverUrl, channelId, rootId]);
  // The initializer runs on mount only, so a later `message` doesn't overwrite what has been
  // typed. Another draft needs a new mount.
  const [text] = useState(() => new DraftText(props.message));
  const [height, setHeight] = useState(0);
  const defaultHeaderHeight = useDefaultHeaderHeight();
  const bottomInset = useBottomInset(isChannelScreen);
  const { composer: minHeight } = useLeastHeights(channelId, { isChannelScreen });
  useOpenText(place, text);

  // Stays below the hooks, since React needs the same hooks in each render and `access` can change
  // while this is mounted. The text survives such a change, as its state is kept here.
  if (access !== 'open') return <Notice {...{ access, bottomInset, testID }} />;

  // With a content height of 700, a composer of 105 and a header of 50, `position` is 100 and
  // `availableSpace` is 550. Until the first layout `height` is 0, which makes `position` -5.
  const position = height - OVERLAP;
  const headerHeight = isChannelScreen ? defaultHeaderHeight : 0;
  const availableSpace = containerHeight - position - headerHeight;
  return (
    <>
      <Typing channelId={channelId} rootId={rootId} />
      <View
        onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
        style={[styles.composer, { minHeight }]}
      >
        <DraftInput {...extras} {...{ place, text, settings, canShowPostPriority, testID }} />
        {Platform.OS === 'android' ? (
          <View style={{ height: bottomInset }} /> // the screen itself makes room for the keyboard
        ) : (
          <ExtraKeyboard bottomInset={bottomInset} />
        )}
      </View>
      <Suggestions
        {...{ text, channelId, rootId, position, availableSpace, headerHeight }}
        hasFilesAttached={extras.files.length > 0}
      />
    </>
  );
}

const styles = StyleSheet.create({ composer: { flexShrink: 1, justifyContent: 'flex-end' } });
