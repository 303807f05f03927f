/*
 * Draws one row of the list of drafts as a single pressable: header, priority, message and files,
 * of which the last three are left out when the draft has none. All of the draft's data arrives
 * ready in a `DraftRow`, so nothing here reads the database. A tap opens the draft and a long
 * press opens its options in a sheet. The message is drawn by a component of its own, which puts
 * the row's Markdown scope into context around what it draws.
 */
import { memo } from 'react';
import { useIntl } from 'react-intl';
import { Keyboard, Pressable, View } from 'react-native';
import { openDraft } from '@/actions/remote/open_draft';
import { getRowLabel } from '@/components/channel/channel_item_label';
import { DraftInputHeader } from '@/components/composer/DraftInputHeader';
import { Files } from '@/components/file/Files';
import { MarkdownView } from '@/components/markdown/MarkdownView';
import { MarkdownScopeContext } from '@/components/markdown/markdown_scope';
import { getMarkdownBlockStyles, getMarkdownTextStyles } from '@/components/markdown/markdown_styles';
import { Collapsible } from '@/components/post/show_more/Collapsible';
import { Screens } from '@/constants';
import { DRAFT_OPTIONS_BUTTON } from '@/constants/post_draft';
import type { MentionKey } from '@/database/models/user';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { openAsBottomSheet } from '@/navigation/navigation';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { offeredPriority } from '@/utils/post/post';
import { changeOpacity } from '@/utils/theme/color';
import { DraftPostHeader } from './DraftPostHeader';
import type { DraftRow } from './draft_row';

/**
 * Taken by `Draft` and `DraftMessage` alike, so the row is passed on whole.
 */
interface Props {
  row: DraftRow;
  /** The width available for text and files; 0 until it has been measured. */
  layoutWidth: number;
}

/**
 * Has this name so that it can be spread into both `Files` and `MarkdownView`, which thereby get
 * the same screen.
 */
const location = Screens.GLOBAL_DRAFTS;

/**
 * `memo` compares the props by identity. That pays off because a `DraftRow` stays the same object
 * while its data does, so a change to one draft needn't redraw the other rows.
 */
export const Draft = memo(function Draft({ row, layoutWidth }: Props) {
  const { draft, channel, settings, priorityOffer } = row;
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const open = usePreventDoubleTap(() => openDraft(serverUrl, draft));
  // A draft in a thread passes undefined here, whatever priority its metadata holds. The result is
  // read below as `priority.priority` without a check, so it has to be an object even when there
  // is no priority.
  const priority = offeredPriority(draft.rootId ? undefined : draft.metadata?.priority, priorityOffer);

  // Runs on a long press, without the guard against double taps that `open` has. The sheet gets
  // the channel as it is now, which is undefined once the user has left it.
  function openOptions() {
    Keyboard.dismiss();
    void openAsBottomSheet({
      closeButtonId: DRAFT_OPTIONS_BUTTON,
      props: { channel, draft },
      screen: Screens.DRAFT_OPTIONS,
      theme,
      title: intl.formatMessage({ id: t('draft.options.title'), defaultMessage: 'Draft Options' }),
    });
  }

  // The lengths of files are tested with a ternary, since `0 && …` would yield the number 0, and
  // React Native can't draw that outside a `Text`.
  return (
    <View style={styles.background}>
      <Pressable
        role="article"
        aria-label={getRowLabel(intl, { texts: [channel?.displayName], mentionsCount: 0, hasDraft: true })}
        onPress={open}
        onLongPress={openOptions}
        style={({ pressed }) => [styles.row, pressed && styles.pressed]}
        testID="draft_post"
      >
        <DraftPostHeader row={row} />
        {priority.priority ? (
          <View style={styles.priority}>
            <DraftInputHeader postPriority={priority} noMentionsError={false} />
          </View>
        ) : null}
        {draft.message !== '' && <DraftMessage row={row} layoutWidth={layoutWidth} />}
        {draft.files?.length ? (
          <Files
            {...{ layoutWidth, location }}
            authorId={row.scope.currentUserId}
            canDownloadFiles={settings.canDownloadFiles}
            filesInfo={draft.files}
            isReplyPost={false}
            postId={draft.id}
            publicLinkEnabled={settings.publicLinkEnabled}
          />
        ) : null}
      </Pressable>
    </View>
  );
});

/** The user's own name isn't highlighted in the user's own drafts. */
const NO_KEYS: readonly MentionKey[] = [];

/**
 * Mounted just for a message that isn't empty. The scope is provided outside `Collapsible`, so all
 * that is drawn within it can read the row's names. `NO_KEYS` is one array for the whole module,
 * which keeps that prop the same from one render to the next.
 */
function DraftMessage({ row: { draft, scope }, layoutWidth }: Props) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  return (
    <View style={styles.message}>
      <MarkdownScopeContext value={scope}>
        <Collapsible part={draft.id} share={0.5} text={draft.message}>
          <MarkdownView
            {...{ layoutWidth, location }}
            baseTextStyle={styles.text}
            blockStyles={getMarkdownBlockStyles(theme)}
            channelId={draft.channelId}
            imagesMetadata={draft.metadata?.images}
            mentionKeys={NO_KEYS}
            postId={draft.id}
            textStyles={getMarkdownTextStyles(theme)}
            value={draft.message}
          />
        </Collapsible>
      </MarkdownScopeContext>
    </View>
  );
}

/**
 * In `text`, `lineHeight: undefined` must stay after the spread, as it cancels the line height
 * that `typography` may set. The negative margin of `priority` works against the row's padding: 20
 * - 12 leaves 8 at either side.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => ({
  background: { backgroundColor: centerChannelBg },
  row: {
    borderBottomColor: changeOpacity(centerChannelColor, 0.08),
    borderBottomWidth: 1,
    paddingHorizontal: 20,
    paddingVertical: 16,
    userSelect: 'none',
  },
  pressed: { backgroundColor: changeOpacity(centerChannelColor, 0.08) },
  priority: { marginHorizontal: -12 }, // makes up for the margins that the component has in the composer
  message: { marginTop: 10 },
  text: { ...typography('Body', 200), color: centerChannelColor, lineHeight: undefined },
}));
