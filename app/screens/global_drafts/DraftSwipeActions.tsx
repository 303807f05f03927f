/*
 * Puts a delete button behind a draft's row. The rows don't know each other: one that opens emits
 * its draft's id, and every mounted row hears it and decides for itself whether to close. The
 * confirmation gets the row's handle along with the place of the draft, which is given by its
 * channel and root.
 */
import { SwipeRow, type SwipeRowHandle } from '@platform/react_native/SwipeRow';
import { type ReactNode, useEffect, useRef } from 'react';
import { useIntl } from 'react-intl';
import { Pressable } from 'react-native';
import { DELETE_DRAFT, deleteDraftConfirmation } from '@/actions/local/draft_editing';
import { FormattedText } from '@/components/formatted/FormattedText';
import { dimsOnPress } from '@/components/press_feedback';
import { Events } from '@/constants';
import type { DraftModel } from '@/database/models/draft';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { DeviceEvents } from '@/utils/device_events';

const ACTION_WIDTH = 112;

/** A swipe to the left uncovers "Delete draft". Opening one row closes the others. */
export function DraftSwipeActions({
  draft: { id, channelId, rootId },
  children,
}: {
  draft: DraftModel;
  children: ReactNode;
}) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const swipeable = useRef<SwipeRowHandle>(null);
  // Without this guard, two quick presses could ask for the confirmation twice.
  const deleteDraft = usePreventDoubleTap(() =>
    deleteDraftConfirmation({ intl, serverUrl, channelId, rootId, swipeable }),
  );

  useEffect(() => {
    const listener = DeviceEvents.addListener(Events.DRAFT_SWIPEABLE, (openedId) => {
      // The event reaches its sender too. When row `b` opens while `a` is open, `a` closes, and
      // `b` finds its own id and stays open.
      if (openedId !== id) swipeable.current?.close();
    });
    // The listener remembers the id it was made with, so it is replaced when the row gets another
    // draft, and removed when the row goes.
    return () => listener.remove();
  }, [id]);

  return (
    <SwipeRow
      ref={swipeable}
      actions={<RightAction deleteDraft={deleteDraft} />}
      actionsWidth={ACTION_WIDTH}
      onOpen={() => DeviceEvents.emit(Events.DRAFT_SWIPEABLE, id)}
    >
      {children}
    </SwipeRow>
  );
}

/**
 * It has no width of its own: `flex: 1` lets it fill the room that `ACTION_WIDTH` gives it.
 */
function RightAction({ deleteDraft }: { deleteDraft: () => void }) {
  const styles = getStyleSheet(useTheme());
  return (
    <Pressable role="button" onPress={deleteDraft} style={dimsOnPress(styles.action)}>
      <GlimmarkIcon name="trash-can-outline" size={18} style={styles.ink} />
      <FormattedText {...DELETE_DRAFT} style={[styles.text, styles.ink]} />
    </Pressable>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ buttonColor, dndIndicator }) => ({
  action: { alignItems: 'center', backgroundColor: dndIndicator, flex: 1, gap: 4, justifyContent: 'center' },
  text: { ...typography('Body', 100), textAlign: 'center' },
  ink: { color: buttonColor },
}));
