/*
 * Shows a team's drafts as rows that can be swiped, with a hint on the first one until the
 * tutorial has been watched. Drafts and tutorial state come from the database; `useRows` turns the
 * drafts into what a row draws. The list reports its layout back for the width of the rows, and
 * announces which of them are in view.
 */
import { useState } from 'react';
import { FlatList, type ListViewToken, StyleSheet } from 'react-native';
import { storeDraftsTutorial } from '@/actions/local/global';
import { INITIAL_BATCH_TO_RENDER, SCROLL_POSITION_CONFIG } from '@/components/post_list/list_items';
import { Tooltip } from '@/components/tutorial/Tooltip';
import { Events, Screens } from '@/constants';
import { Tutorial } from '@/constants/tutorial';
import type { DraftModel } from '@/database/models/draft';
import { observeTutorialWatched } from '@/database/queries/app/global';
import { observeDraftsForTeam } from '@/database/queries/draft';
import { OpenListContext, useOpenList } from '@/hooks/open_list';
import { useRows } from '@/hooks/use_rows';
import { withObservables } from '@/hooks/with_observables';
import type { ApiFileInfo } from '@/types/file';
import { DeviceEvents } from '@/utils/device_events';
import { DraftEmptyComponent } from './DraftEmptyComponent';
import { DraftSwipeActions } from './DraftSwipeActions';
import { DraftTooltip } from './DraftTooltip';
import { Draft } from './row/Draft';
import { type DraftRow, observeDraftRows } from './row/draft_row';

/**
 * Taken off on both sides: a list 390 wide leaves 350 for a row's content.
 */
const ROW_PADDING = 20;

function GlobalDraftsListView({ allDrafts, tutorialWatched }: { allDrafts: DraftModel[]; tutorialWatched: boolean }) {
  const rows = useRows(allDrafts, observeDraftRows);
  // A file without an id is looked up by its local path. Comparing ids then could match another
  // file that has none either.
  const holdsFile = ({ id, localPath }: ApiFileInfo) =>
    allDrafts.some(({ files }) => files?.some((file) => (id ? file.id === id : file.localPath === localPath)));
  const open = useOpenList(Screens.GLOBAL_DRAFTS, { holdsFile }, allDrafts);
  const [layoutWidth, setLayoutWidth] = useState(0);
  // Closes the tooltip at once, without waiting for the stored state to come back through
  // `tutorialWatched`.
  const [isTooltipClosed, setTooltipClosed] = useState(false);

  function closeTooltip() {
    setTooltipClosed(true);
    void storeDraftsTutorial();
  }

  function renderItem({ item, index }: { item: DraftRow; index: number }) {
    const draft = <Draft row={item} layoutWidth={layoutWidth} />;
    // Only row 0 can carry the tooltip, and it can't be swiped until then. Closing the tooltip
    // gives it the same wrapper as the rows below.
    if (index > 0 || tutorialWatched || isTooltipClosed) {
      return <DraftSwipeActions draft={item.draft}>{draft}</DraftSwipeActions>;
    }
    // The row is inert: a press on it would otherwise open a screen below the tooltip.
    return (
      <Tooltip isVisible content={<DraftTooltip onClose={closeTooltip} />} onClose={closeTooltip} placement="bottom">
        <div inert>{draft}</div>
      </Tooltip>
    );
  }

  // The empty notice depends on `allDrafts`, not on `rows`, so it doesn't appear while there are
  // drafts whose rows aren't ready.
  return (
    <OpenListContext value={open}>
      <FlatList
        data={rows}
        keyExtractor={({ draft }) => draft.id}
        renderItem={renderItem}
        contentContainerStyle={styles.content}
        initialNumToRender={INITIAL_BATCH_TO_RENDER + 5}
        maxToRenderPerBatch={INITIAL_BATCH_TO_RENDER}
        maintainVisibleContentPosition={SCROLL_POSITION_CONFIG}
        ListEmptyComponent={allDrafts.length ? undefined : <DraftEmptyComponent />}
        onLayout={({ nativeEvent }) => setLayoutWidth(nativeEvent.layout.width - 2 * ROW_PADDING)}
        onViewableItemsChanged={announceViewable}
        style={styles.list}
        testID="global_drafts_list"
      />
    </OpenListContext>
  );
}

export const GlobalDraftsList = withObservables(['teamId'], ({ database, teamId }) => ({
  allDrafts: observeDraftsForTeam(database, teamId),
  tutorialWatched: observeTutorialWatched(Tutorial.DRAFTS),
}))(GlobalDraftsListView);

/** Emits `ITEM_IN_VIEWPORT`, upon which the attachments in these rows load. */
function announceViewable({ viewableItems }: { viewableItems: ListViewToken[] }) {
  // The keys are the drafts' ids, from `keyExtractor`. Only rows in view are listed, each with
  // `true`; a row that has left is simply absent, and with none in view the object is empty.
  const inView = viewableItems.map(({ key }) => [`${Screens.GLOBAL_DRAFTS}-${key}`, true]);
  DeviceEvents.emit(Events.ITEM_IN_VIEWPORT, Object.fromEntries(inView));
}

/**
 * `flexGrow` stretches the content to the height of the list, which gives the empty notice the
 * whole area.
 */
const styles = StyleSheet.create({
  list: { borderTopLeftRadius: 12, borderTopRightRadius: 12 },
  content: { flexGrow: 1 },
});
