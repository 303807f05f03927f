import { Platform } from '@platform/react_native/platform';
import { useMemo, useState } from 'react';
import { View } from 'react-native';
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
  const [text] = useState(() => new DraftText(props.message));
  const [height, setHeight] = useState(0);
  const headerHeight = useDefaultHeaderHeight();
  const bottomInset = useBottomInset(isChannelScreen);
  useOpenText(place, text);

  if (access !== 'open') return <Notice {...{ access, bottomInset, testID }} />;

  const position = height - OVERLAP;
  const availableSpace = containerHeight - position - (isChannelScreen ? headerHeight : 0);
  return (
    <>
      <Typing channelId={channelId} rootId={rootId} />
      <View onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}>
        <DraftInput {...extras} {...{ place, text, settings, canShowPostPriority, testID }} />
        {Platform.OS === 'android' ? (
          <View style={{ height: bottomInset }} /> // the screen itself makes room for the keyboard
        ) : (
          <ExtraKeyboard bottomInset={bottomInset} />
        )}
      </View>
      <Suggestions
        {...{ text, channelId, rootId, position, availableSpace }}
        hasFilesAttached={extras.files.length > 0}
      />
    </>
  );
}
